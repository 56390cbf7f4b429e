namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

/// <summary>A task for players who begin.</summary>
public sealed class NewTask : DefineTask;
