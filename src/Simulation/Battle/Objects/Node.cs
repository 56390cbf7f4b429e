/*
 * Lets a bare cell position answer the keyed reads and side tests of the base class.
 */
namespace Core.Basics;

using global::Core.Defines;
using Hexmarch;

/// <summary>A map cell as a battle object, so that rules can target it.</summary>
public class Node : MapObject
{
    public Node() { }

    public Node(Vector2Int position)
    {
        // Set both: GetId reads this copy, GetPosition the one in MapProp.
        NodeProp.Id = position;
        MapProp.Position = position;
    }

    public NodeProp NodeProp { get; set; } = new();

    public override byte GetDataType() => DefineType.NodeByte;

    public override object GetId() => NodeProp.Id;

    public override int GetAccountId() => NodeProp.Account;

    public override object? GetField(string key) => key == DefineType.Keys ? NodeProp.Keys : base.GetField(key);

    /// <summary>
    /// Asked only when Group is below 1; mask 5 matches 1 and 4, not 2.
    /// </summary>
    protected override bool SharesIdentity(int identity) => (MapProp.Identity & identity) != 0;
}
