namespace Kiv;

using System.Numerics;

/// <summary>Turns the node by a part of a full turn: a fraction, a percentage or a named step.</summary>
public class AngleHelper : NodeHelper
{
    public enum Type
    {
        One,
        Hundred,
        Value,
    }

    public enum Axle
    {
        X,
        Y,
        Z,
    }

    public Vector3 offset;
    public Type type = Type.Hundred;
    public Axle axle = Axle.Y;
    public BindDataType dataType = BindDataType.Float;

    /// <summary>The named steps, from no turn to a full one.</summary>
    public List<string> values = [];

    public override BindDataType bindDataType => dataType;

    public override void BindData(float value)
    {
        if (type == Type.One)
            SetAngle(value * 360);
    }

    public override void BindData(int value)
    {
        if (type == Type.Hundred)
            SetAngle(value / 100f * 360);
    }

    public override void BindData(string value)
    {
        if (type == Type.Value)
            SetAngle(GetAngle(value));
    }

    public float GetAngle(string step) => 360f * Math.Max(0, values.LastIndexOf(step)) / Math.Max(1, values.Count - 1);

    public void SetAngle(float angle)
    {
        var angles = offset;
        angles[(int)axle] += angle;
        SceneObject.LocalAngles = angles;
    }
}
