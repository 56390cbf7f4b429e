namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Upgrades a building. It sends the same command as <see cref="ChangeType"/>.</summary>
public sealed class LevelUp : ChangeType;
