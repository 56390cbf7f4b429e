namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>The ring of a skill or an item that is being dragged onto the map, with its icon.</summary>
public class DragSelect : SelectTag
{
    public SpriteRenderer spriteRenderer = null!;
    public Colour spriteSelectColor = Colour.White,
        spriteUnSelectColor = Colour.White;

    public void SetSprite(Texture? sprite) => spriteRenderer.Sprite = sprite;

    protected override void ShowLook(bool isOk, Vector3 position)
    {
        spriteRenderer.Colour = isOk ? spriteSelectColor : spriteUnSelectColor;
        base.ShowLook(isOk, position);
    }
}
