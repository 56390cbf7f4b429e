namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>The outline of all that one side holds: a closed line for each border, holes included.</summary>
public class AreaShow : Component
{
    /// <summary>Angles of the lines around the land and around holes in it.</summary>
    public Vector3 outline,
        inline;

    /// <summary>The template of one line.</summary>
    public Ribbon line = null!;

    private readonly List<Ribbon> lineList = [];
    private int index;

    /// <summary>How far inside the border a line must run for its outer edge to lie on it.</summary>
    public float Inset => line.Width * 0.58f;

    public IEnumerable<Ribbon> Lines => lineList.Take(index);

    public void Clear()
    {
        index = 0;
        lineList.ForEach(ribbon => ribbon.Clear());
    }

    public void AddList(IEnumerable<Vector3> points, bool isOut)
    {
        if (index == lineList.Count)
            lineList.Add(line.SceneObject.Clone(SceneObject).Get<Ribbon>()!);
        var ribbon = lineList[index++];
        ribbon.SceneObject.Angles = isOut ? outline : inline;
        ribbon.SceneObject.Active = true;
        ribbon.SetPoints(points);
    }

    public void SetRelation(Identity identity, Group group, Relation relation) =>
        ChangeMaterial(SideLook.Material("DefaultArea", identity, relation));

    public void ChangeMaterial(Material? material) => lineList.ForEach(ribbon => ribbon.SetMaterial(material));

    public void ChangeColor(Colour colour) => lineList.ForEach(ribbon => ribbon.SetColour(colour));
}
