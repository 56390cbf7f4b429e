namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

public sealed class DailyTask : DefineTask;
