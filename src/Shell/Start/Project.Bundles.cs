namespace Kiv;

using System.Collections;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>A content bundle that a scene needs.</summary>
public sealed record BundleLoad(string Bundle, string Variant = "", string Namespace = "");

public static partial class Project
{
    /// <summary>
    /// Loads the bundles concurrently. <paramref name="notice"/> receives the progress from 0 to 1; the callback
    /// receives the bundle that finished last.
    /// </summary>
    /// <param name="failed">Runs when a load or the callback has ended with an error, which is in the log.</param>
    public static void LoadBundle(
        IReadOnlyList<BundleLoad> list,
        Action<Bundle?> callback,
        Action<float> notice,
        Action? failed = null
    )
    {
        var steps = 0;
        var loaded = 0;
        var hasSucceeded = false;
        var routines = new List<Routine>();
        foreach (var load in list)
        {
            var isFirst = true;
            routines.Add(
                GameCenter.single.StartRoutine(Resource.LoadBundle(load.Bundle, load.Variant, Step, load.Namespace))
            );

            void Step(int remaining, Bundle? bundle)
            {
                if (isFirst)
                    steps += remaining;
                isFirst = false;
                if (remaining > 0)
                    notice((steps - remaining) / (float)steps);
                else if (++loaded == list.Count)
                    Finish(bundle);
            }
        }
        if (failed is not null)
            GameCenter.single.StartRoutine(ReportFailure());

        void Finish(Bundle? last)
        {
            callback(last);
            hasSucceeded = true;
        }

        IEnumerator ReportFailure()
        {
            foreach (var routine in routines)
                yield return routine;
            if (!hasSucceeded)
                failed();
        }
    }
}
