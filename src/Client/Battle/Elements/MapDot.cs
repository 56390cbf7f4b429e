namespace Game.Elements;

using Hexmarch.Engine;
using Kiv;

/// <summary>Stands for a unit on the minimap and in the table view. The dot's area grows with the troops.</summary>
public sealed class MapDot : Component
{
    private const float Smallest = 0.55f,
        Largest = 1.5f;

    /// <summary>From here on the dot grows no more.</summary>
    private const float ManyTroops = 150;

    /// <summary>The size of the dot for troops that the player may not count.</summary>
    private const int UnknownTroops = 15;

    public SpriteRenderer dot = null!;

    private float _width;

    /// <param name="isKnown">the player may count the troops</param>
    public void Set(UnitState unit, bool isKnown)
    {
        dot.Colour = SideLook.Colour(unit.Identity, unit.Relation);

        // In the table view the plate with the number takes the dot's place.
        var layer = isKnown ? BattleView.MiniMapOnlyLayer : BattleView.MapLayer;
        SceneObject.Layer = layer;
        foreach (var rim in SceneObject.Children)
            rim.Layer = layer;

        var troops = isKnown ? unit.Health : UnknownTroops;
        _width = MathTools.Lerp(Smallest, Largest, MathF.Sqrt(Math.Clamp(troops / ManyTroops, 0, 1)));
        SceneObject.LocalScale = new(_width * MiniMapService.single.DotScale);
        // Only the few dots that the table view shows follow its zoom.
        IsEnabled = !isKnown;
    }

    protected override void EachLateFrame() => SceneObject.LocalScale = new(_width * MapSign.Growth);
}
