namespace project.game.view;

using Game.Defines;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.define;
using project.core.view;

/// <summary>Builds a player's card for the start of a match and for its report.</summary>
public static class PlayerCard
{
    private const string DefaultAvatar = "adult_1";
    private const string CardClass = "ready-player-card";

    /// <param name="note">stands below the name, if there is one</param>
    public static Element Create(
        Colour color,
        string? playerName,
        string? avatarKey,
        int characterId,
        int titleId,
        string note = ""
    )
    {
        var wrap = new Element { Class = "ready-player-wrap" };
        wrap.Append("ready-player-header").Style.BackgroundColor = color;
        var row = wrap.Append(CardClass).Append("ready-player-row");
        AddPortrait(row.Append("ready-player-left"), avatarKey, characterId, color);

        var info = row.Append("ready-player-info");
        info.Append(GameLabel.Plain(string.IsNullOrEmpty(playerName) ? "???" : playerName), "ready-player-name");
        if (titleId > 0 && Define.GetRefererData(TitleData.type, $"{titleId}") is { Exists: true } title)
            info.Append(new Title(), "ready-player-title").SetData(title["key"].Text, title["name"].Text);
        else
            info.Append("ready-player-no-title");
        if (note != "")
            info.Append(GameLabel.Plain(note), "ready-player-note");

        wrap.Append("ready-player-footer").Style.BackgroundColor = color;
        wrap.IgnorePointer();
        return wrap;
    }

    public static Element? GetCard(Element wrap) => wrap.Find(withClass: CardClass);

    public static Element AddExtraContent(Element wrap) =>
        GetCard(wrap)!.Append(new Element { TakesPointer = false }, "ready-player-extra");

    private static void AddPortrait(Element parent, string? avatarKey, int characterId, Colour colour)
    {
        var isPicture = !string.IsNullOrEmpty(avatarKey) && !avatarKey.StartsWith("http");
        var avatar = parent.Append(new IconView(), "ready-player-avatar");
        avatar.Load("Avatar", isPicture ? avatarKey! : DefaultAvatar);
        avatar.Style.BorderColor = colour;
        if (GameCoreManager.single.GetCharacter(Math.Max(1, characterId)) is { Icon: { Length: > 0 } icon })
            parent.Append(new IconView(), "ready-player-char-icon").Load("Character", icon);
    }
}
