namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>A radar chart: one corner on each axis, at its value's part of the radius.</summary>
public class RadarHelper : Polygon
{
    public float radius;

    /// <summary>The number of axes.</summary>
    public int count;

    /// <summary>For axes that have no value.</summary>
    public float defaultRatio = 1;
    public List<float> values = [];

    public void SetValue(List<float> ratios)
    {
        if (values.SequenceEqual(ratios) && Points.Count == count)
            return;
        values = ratios;
        Make();
    }

    public void Make()
    {
        Points.Clear();
        for (var axis = 0; axis < count; axis++)
        {
            var (sine, cosine) = MathF.SinCos(MathF.Tau * axis / count);
            Points.Add(new Vector2(cosine, sine) * radius * (axis < values.Count ? values[axis] : defaultRatio));
        }
        Repaint();
    }

    protected override void WhenCreated() => Make();
}

/// <summary>Gives the node's radar chart its values: an array, or a text of numbers between commas.</summary>
public class RadarAgentHelper : NodeHelper
{
    public BindDataType type = BindDataType.List;

    public override BindDataType bindDataType => type;

    public override void BindData(string value) =>
        Show(value.Split(',', StringSplitOptions.RemoveEmptyEntries).Select(StringTools.ToFloat));

    public override void BindList(Json array) => Show(array.Select(value => value.Float));

    private void Show(IEnumerable<float> values) => SceneObject.Get<RadarHelper>()?.SetValue([.. values]);
}
