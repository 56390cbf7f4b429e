namespace Hexmarch.Bench;

using Hexmarch.Tests;

internal static class Marches
{
    /// <summary>As <see cref="Match.Run"/>, but all troops march to and fro.</summary>
    public static void RunForEver(this Match match, int until) => match.Run(until, _ => match.Logic.KeepMarching());
}
