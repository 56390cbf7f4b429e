namespace Game.Basics;

using System.Globalization;
using Hexmarch;

/// <summary>A hero that a side brings into the match.</summary>
public record struct GameHeroInfo
{
    public int Id;
    public int Level;

    /// <summary>The tricks that the hero has learned.</summary>
    public int[] TrickIds;
    public int Skin;
    public bool Recruit;

    /// <summary>Reads a hero of the player's profile, where the level's key is an attribute id.</summary>
    public GameHeroInfo(int id, Json obj, int levelAttrId)
    {
        Id = id;
        Level = obj[levelAttrId.ToString(CultureInfo.InvariantCulture)].Int;
        Skin = obj["skin"].Int;
        TrickIds = [.. obj["lock"].Where(entry => !(entry.IsNumber && entry.Int == 0)).Select(entry => entry.Int)];
    }

    /// <summary>From "id|level|five tricks|skin".</summary>
    public GameHeroInfo(string t)
    {
        var fields = t.Split('|');
        if (fields.Length < 8)
            throw Invalid(t);
        var numbers = Array.ConvertAll(fields, field => ReadNumber(field) ?? throw Invalid(t));
        Id = numbers[0];
        Level = numbers[1];
        TrickIds = [.. numbers[2..7].Where(trick => trick != 0)];
        Skin = numbers[7];
    }

    /// <summary>Whether the text is a hero. Other players' texts may be anything.</summary>
    public static bool IsHero(string text) =>
        text.Split('|') is { Length: >= 8 } fields && Array.TrueForAll(fields, field => ReadNumber(field) is not null);

    /// <summary>For the log.</summary>
    public readonly string ToSting() => $"GameHeroInfo: {Id} {Level} {Skin} {string.Join('|', TrickIds)}";

    private static int? ReadNumber(string field) =>
        int.TryParse(field, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : null;

    private static FormatException Invalid(string text) =>
        new($"\"{text}\" is no hero: it reads \"id|level|five tricks|skin\"");
}
