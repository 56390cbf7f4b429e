namespace Kiv;

using System.Numerics;

/// <summary>
/// What the panels around a map cover, as parts of the screen from its lower left corner. The opening view and the overview
/// show the buildings beside them.
/// </summary>
/// <param name="LandStart">the lower left corner of the room for the land in the overview</param>
/// <param name="LandEnd">its upper right corner</param>
/// <param name="Panels">from the lower left to the upper right corner of each</param>
/// <param name="RowHeight">of a side in the list at the upper right, if there is one</param>
public sealed record HudLayout(
    Vector2 LandStart,
    Vector2 LandEnd,
    (Vector2 Min, Vector2 Max)[] Panels,
    float RowHeight = 0
)
{
    /// <summary>
    /// The dock with its longest list, the orders, the cards, the commander's skill, the minimap, the bars and the clock.
    /// </summary>
    public static readonly HudLayout Battle = new(
        new(0.225f, 0.2f),
        new(0.97f, 0.89f),
        [
            (new(0, 0), new(0.225f, 0.38f)),
            (new(0.345f, 0), new(0.655f, 0.125f)),
            (new(0.67f, 0), new(1, 0.15f)),
            (new(0.92f, 0.15f), new(1, 0.285f)),
            (new(0, 0.67f), new(0.17f, 1)),
            (new(0.31f, 0.89f), new(0.69f, 1)),
            (new(0.765f, 0.8f), new(1, 1)),
        ]
    );

    /// <summary>What the large minimap covers besides, with the buttons at its side.</summary>
    public static readonly (Vector2 Min, Vector2 Max)[] LargeMiniMap =
    [
        (new(0, 0.55f), new(0.33f, 1)),
        (new(0.33f, 0.83f), new(0.48f, 0.89f)),
    ];

    /// <summary>The time bar, the minimap and the title, beside the list of sides.</summary>
    public static readonly HudLayout Replay = new(
        new(0.175f, 0.13f),
        new(0.74f, 0.9f),
        [(new(0.165f, 0), new(0.835f, 0.115f)), (new(0, 0.71f), new(0.17f, 1)), (new(0.4f, 0.91f), new(0.6f, 1))],
        RowHeight: 0.064f
    );

    /// <summary>What the list covers, with the way out below it.</summary>
    public (Vector2 Min, Vector2 Max) ListOf(int sides) => (new(LandEnd.X, 1 - RowHeight * (sides + 1)), Vector2.One);
}
