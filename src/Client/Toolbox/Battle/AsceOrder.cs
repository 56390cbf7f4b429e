namespace Kiv;

/// <summary>Orders rows by the whole number in one of their columns, the smallest first.</summary>
public sealed class AsceOrder(int index) : IComparer<object?[]>
{
    public int Compare(object?[]? x, object?[]? y) => Convert.ToInt32(x?[index]).CompareTo(Convert.ToInt32(y?[index]));
}
