namespace Game.Defines;

/// <summary>A task for new players.</summary>
public sealed class NewTask : DefineTask;
