namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

/// <summary>A task for new players.</summary>
public sealed class NewTask : DefineTask;
