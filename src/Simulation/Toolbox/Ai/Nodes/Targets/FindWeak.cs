namespace Flowgrid.Nodes;

using Game.Basics;

/// <summary>Finds a much weaker enemy neighbour.</summary>
public sealed class FindWeak : FindFight
{
    public int _more = 100;

    protected override int Margin => _more;

    protected override bool Search(GameBuild build) => SearchEnemy(build);
}
