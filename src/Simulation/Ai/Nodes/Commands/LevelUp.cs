namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>The same, where the other kind is the next better one.</summary>
public sealed class LevelUp : ChangeType;
