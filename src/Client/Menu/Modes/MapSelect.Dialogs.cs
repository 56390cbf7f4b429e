namespace project.game.view;

using Game.Managers;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

// The lists that a card opens: the maps of its mode, and for editors the files and castle layouts to edit.
public sealed partial class MapSelect
{
    private const string NewMapKey = "MAP_EDIT_NEW";

    /// <summary>Every open map of the list chooses the mode: the match draws the map.</summary>
    private void ShowMapListDialog(MapCardData card)
    {
        var dialog = new PageDialog(this, card.Name, "map-list-body");
        var maps = dialog.Body.Append("map-zip-body");
        foreach (var zipId in card.ZipFiles)
        {
            var required = TrophyUnlock.GetRequire(TrophyUnlock.KindMatchMap, zipId);
            var isLocked = _playerTrophy < required;
            var entry = AddMapEntry(maps, zipId);
            entry.OnClick(
                SoundType.Click,
                () => dialog.CloseAnd(isLocked ? _onShowUnlock : () => OnSelectMap(card.Id))
            );
            if (isLocked)
            {
                entry.AddClass("map-zip-item--locked");
                entry.Append(new GameLabel(UnlockPage.NeedText(required)), "map-zip-item-lock-text");
            }
        }
        dialog.Body.Append(new GameLabel("MAP_LIST_HINT"), "map-list-hint");
        if (card.OpenMaps is { } openAll)
            dialog.AddSideAction("MAP_LIST_CUSTOM", () => OpenMaps(openAll, card.ZipFiles[0]));
        dialog.AddAction("MAP_LIST_CHOOSE", () => OnSelectMap(card.Id)).AnswersEnter = true;
    }

    private void OpenMaps(Action<string> open, string map)
    {
        Hide();
        open(map);
    }

    private void ShowZipSelectDialog(MapCardData card)
    {
        var dialog = OpenEditDialog(card.Name);
        foreach (var zipId in card.ZipFiles)
            AddMapEntry(dialog.Body, zipId).OnClick(SoundType.Click, () => dialog.CloseAnd(() => Edit(zipId)));
        dialog.AddAction(NewMapKey, () => Edit(""));

        void Edit(string zipId)
        {
            Hide();
            _onEdit?.Invoke(card.Id, zipId);
        }
    }

    private void ShowCastleListDialog(string title)
    {
        var dialog = OpenEditDialog(title);
        foreach (var (id, name) in _castleMaps)
        {
            var label = GameLabel.Plain(name == "" ? $"{id}" : name);
            var entry = AddEntry(dialog.Body, Game.Global.CastleMapWithId($"{id}"), label);
            entry.OnClick(SoundType.Click, () => dialog.CloseAnd(() => Edit(id)));
        }
        dialog.AddAction(NewMapKey, () => Edit(0));

        void Edit(int id)
        {
            Hide();
            _onCastleEdit?.Invoke(id);
        }
    }

    private PageDialog OpenEditDialog(string name) =>
        new(this, $"{name} - {ViewTools.L("MAP_EDIT_PICK")}", "map-zip-body");

    /// <summary>A map that has no name in the texts is called by its file.</summary>
    private static Element AddMapEntry(Element list, string zipId)
    {
        var name = Texts.Find($"MAP_FILE_{zipId}");
        return AddEntry(list, Game.Global.MatchMapWithId(zipId), GameLabel.Plain(name == "" ? zipId : name));
    }

    private static Element AddEntry(Element list, string mapFile, GameLabel name)
    {
        var entry = list.Append("map-zip-item");
        entry.Append(new MapPicture(mapFile), "map-zip-picture");
        entry.Append(name, "map-zip-name");
        return entry;
    }
}
