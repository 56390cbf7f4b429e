namespace Game.Effects;

using System.Numerics;
using Game.Defines;
using Game.Scripts.Panel;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// Tells the table view, which shows no effects, that a side has used a skill, an item or a card: its icon, and rings around its target.
/// </summary>
public sealed class UseMark : CaptureEffect
{
    /// <summary>In world units, when the camera is <see cref="usualHeight"/> high; from farther away it grows.</summary>
    public float usualHeight = 16;
    public SpriteRenderer disc = null!,
        icon = null!;

    public static void Show(int directId, Vector2Int cell, Colour colour)
    {
        if (!Global.MapShow || GameCoreManager.single.GetDirect(directId) is not { } direct)
            return;
        var place = Cells.Centre(cell);
        if (ObjectService.single.MakeEffect("Other/Use", place, Quaternion.Identity)?.Get<UseMark>() is not { } mark)
            return;
        mark.SceneObject.LocalScale = new(Math.Max(1, SystemInput.y / mark.usualHeight));
        mark.disc.Colour = colour;
        mark.icon.Colour = SideLook.InkOn(colour);
        mark.icon.Sprite = IconOf(direct);
        mark.Play(colour);
    }

    /// <summary>An item has its own icon.</summary>
    private static Texture? IconOf(DirectDefine direct)
    {
        if (!string.IsNullOrEmpty(direct.Icon))
            return Plates.Icon("Skill", direct.Icon);
        var item = GameCoreManager.single.GetAll<Tool>().FirstOrDefault(tool => tool.DirectId == direct.Id);
        return Plates.Icon("Item", item?.Icon ?? "");
    }
}
