namespace Hexmarch.Tests;

/// <summary>The tables that the menus load at the start, in their order.</summary>
public static class MenuTables
{
    public static readonly string[] Names =
    [
        "accountLevel",
        "relationGroup",
        "trick",
        "build",
        "unit",
        "direct",
        "card",
        "tool",
        "strengthen",
        "character",
        "hero",
        "mapSingle",
        "mapEndless",
        "mapChallenge",
        "element",
        "title",
    ];
}
