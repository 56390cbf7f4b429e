namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>A content bundle that a scene needs.</summary>
public sealed record BundleLoad(string Bundle, string Variant = "", string Namespace = "");

public static partial class Project
{
    /// <summary>
    /// Loads all these bundles side by side. <paramref name="notice"/> hears how far they are, from 0 to 1, the
    /// callback the one that came last.
    /// </summary>
    public static void LoadBundle(IReadOnlyList<BundleLoad> list, Action<Bundle?> callback, Action<float> notice)
    {
        var steps = 0;
        var loaded = 0;
        foreach (var load in list)
        {
            var isFirst = true;
            GameCenter.single.StartRoutine(Resource.LoadBundle(load.Bundle, load.Variant, Step, load.Namespace));

            void Step(int remaining, Bundle? bundle)
            {
                if (isFirst)
                    steps += remaining;
                isFirst = false;
                if (remaining > 0)
                    notice((steps - remaining) / (float)steps);
                else if (++loaded == list.Count)
                    callback(bundle);
            }
        }
    }
}
