namespace Game.Elements;

using global::Core.Basics;
using Hexmarch;
using Kiv;

/// <summary>The land that a building adds to its owner's. It remembers the owner, and so takes the land back from him.</summary>
internal sealed class Territory(Func<Vector2Int> cell)
{
    private Account? _owner;

    public void Set(Account? owner)
    {
        if (_owner is not null)
            AreaService.single.Leave(_owner, cell());
        _owner = owner;
        if (owner is not null)
            AreaService.single.Join(owner, cell());
    }
}
