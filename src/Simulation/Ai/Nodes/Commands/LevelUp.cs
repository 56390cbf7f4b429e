namespace Flowgrid.Nodes;

/// <summary>Upgrades a building. It sends the same command as <see cref="ChangeType"/>.</summary>
public sealed class LevelUp : ChangeType;
