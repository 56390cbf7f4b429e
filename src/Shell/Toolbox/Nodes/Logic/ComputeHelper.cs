/*
 * Picks two values from the bound object, reads both as floats, combines them by the chosen
 * operation and passes the result on to each child.
 */
namespace Kiv;

using Hexmarch;

public enum ComputeAction
{
    Add,
    Subtract,
    Multiply,
    Divide,
}

/// <summary>Computes with two values of its object and gives the result to its children.</summary>
public class ComputeHelper : NodeHelper
{
    public ComputeAction compute;
    public SelectKey computeAKey = SelectKey.None;
    public SelectKey computeBKey = SelectKey.None;

    public override BindDataType bindDataType => BindDataType.All;

    public override void BindData(Json obj)
    {
        // With either key unset the children are not told anything, so they keep their last
        // result.
        if (computeAKey.IsEmpty() || computeBKey.IsEmpty())
            return;
        var a = Pick(computeAKey).Float;
        var b = Pick(computeBKey).Float;
        // Float division by zero does not throw: 1 / 0 hands infinity to the children, and 0 / 0
        // hands them NaN.
        var result = compute switch
        {
            ComputeAction.Add => a + b,
            ComputeAction.Subtract => a - b,
            ComputeAction.Multiply => a * b,
            ComputeAction.Divide => a / b,
            _ => 0,
        };
        foreach (var node in child)
            node.SetData(result);
    }
}
