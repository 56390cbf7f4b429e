/*
 * Gives daily tasks a type of their own without adding columns to DefineTask.
 */
namespace Game.Defines;

public sealed class DailyTask : DefineTask;
