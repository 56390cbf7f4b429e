/*
 * Loads the emblem by the title's key and gives the name to a label that shrinks to its width.
 */
namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine.Documents;

/// <summary>The badge of a player's title: its emblem and its name.</summary>
public sealed class Title : Element
{
    private const int NameWidth = 210;
    private const int NameFontSize = 34;

    private readonly IconView _emblem;
    private readonly GameLabel _nameLabel;

    public Title()
    {
        AddClass("title-center");
        _emblem = this.Append(new IconView(), "title-emblem");
        _nameLabel = this.Append(new GameLabel(), "title-name");
        // Set once, the fit is applied again to each later text. Twelve Latin letters are
        // estimated at 12 * 0.55 * 34 = 224, above 210, so the size drops to 31.
        _nameLabel.SetAutoFit(NameWidth, NameFontSize);
    }

    /// <param name="titleName">a key or a ready text</param>
    public void SetData(string titleKey, string titleName)
    {
        var hasEmblem = _emblem.Load("Title", titleKey);
        // A failed load keeps the previous picture, so the emblem is hidden.
        _emblem.IsDisplayed = hasEmblem;
        SetClass("title-center--plain", !hasEmblem);
        _nameLabel.SetTextOrKey(titleName);
    }

    public void SetReward(Json reward) => SetData(reward["titleRef"]["key"].Text, reward["titleRef"]["name"].Text);
}
