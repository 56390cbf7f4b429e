namespace Game.Scripts;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>A clash between two units.</summary>
public class BattleShow : Component
{
    public EnvironmentEffect effect = null!;

    private RealObject a = null!,
        b = null!;

    public Vector2Int point { get; private set; }

    public void Set(RealObject first, RealObject second, Vector2Int cell)
    {
        a = first;
        b = second;
        point = cell;
    }

    public void Open()
    {
        effect.SceneObject.Position = (a.GetRealPosition() + b.GetRealPosition()) / 2;
        effect.Open();
    }

    public void Close() => effect.Close();
}
