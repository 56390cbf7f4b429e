namespace Game.Elements;

using Hexmarch.Engine;

/// <summary>Shows a number in the world.</summary>
public class ViewShow : Component
{
    public WorldText text = null!;

    public void SetNum(int n) => text.Text = $"{n}";
}
