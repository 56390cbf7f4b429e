namespace project.game.view;

using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

// One card, and what a click on it does.
public sealed partial class MapSelect
{
    private Element CreateCard(MapCardData card)
    {
        var element = new Element { Class = "map-card" };
        // The icon is a fallback: the map picture covers it when there is one.
        element.Append(new IconView(), "map-card-sign").Load("Map", card.Icon);
        element.Append(new MapPicture(card.MapFile), "map-card-img");
        element.Append("map-card-shade");
        AddCaption(element, card);
        if (card.IsChosen)
        {
            element.AddClass("map-card--chosen");
            element.Append(new GameLabel("TAG_CURRENT"), "map-card-chosen");
        }
        if (card.Locked)
        {
            element.AddClass("map-card--locked");
            var veil = element.Append("map-card-lock");
            veil.Append("map-card-lock-icon");
            veil.Append(new GameLabel(UnlockPage.NeedText(card.LockRequireTrophy)), "map-card-lock-text");
        }
        // Above the veil: what a mode is may be read before it is open.
        AddButtons(element.Append("map-card-buttons"), card);
        if (card.Disabled)
            element.AddClass("map-card--disabled");
        else
            element.OnClick(SoundType.Click, () => OnCardClicked(card));

        return element;
    }

    private void AddCaption(Element element, MapCardData card)
    {
        var caption = element.Append(card.CenterLabel ? "map-card-center" : "map-card-top");
        caption.Append(new IconView(), "map-card-icon").Load("Map", card.Icon);
        if (card.CenterLabel)
        {
            caption.Append(new GameLabel(card.Name), "map-card-center-text");
            return;
        }
        var lines = caption.Append("map-card-lines");
        lines.Append(new GameLabel(card.Name), "map-card-name");
        if (card.Sub != "")
            lines.Append(new GameLabel(card.Sub), "map-card-sub");
        if (_playerTrophy is not null && card.Open is null)
        {
            var trophies = caption.Append("map-card-trophy");
            trophies.Append("map-card-trophy-icon");
            trophies.Append(new GameLabel($"{card.Trophy}"), "map-card-trophy-text");
        }
    }

    private void AddButtons(Element corner, MapCardData card)
    {
        if (card.Desc != "")
            AddButton("map-card-info", () => PageDialog.Describe(this, card.Name, card.Desc));
        if (card.IsCastle && _onCastleEdit is not null)
            AddButton("map-card-edit", () => ShowCastleListDialog(card.Name));
        else if (card.Editable && _onEdit is not null)
            AddButton("map-card-edit", () => ShowZipSelectDialog(card));

        void AddButton(string name, Action open)
        {
            var button = corner.Append(new Button { Name = name }, "map-card-button");
            button.Append($"{name}-icon");
            button.On<Click>(click =>
            {
                click.Stop();
                ViewTools.Play(SoundType.Click);
                open();
            });
        }
    }

    private void OnCardClicked(MapCardData card)
    {
        if (card.IsCastle)
        {
            // The loading view lies below this page.
            Hide();
            _onCastlePlay?.Invoke();
        }
        else if (card.Open is { } open)
        {
            Hide();
            open();
        }
        else if (card.Locked)
        {
            _onShowUnlock?.Invoke();
        }
        else if (card.ZipFiles.Length > 1)
        {
            ShowMapListDialog(card);
        }
        else
        {
            OnSelectMap(card.Id);
        }
    }
}
