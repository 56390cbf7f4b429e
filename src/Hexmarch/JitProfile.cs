namespace Hexmarch;

using System.Runtime;

/// <summary>
/// The runtime's multicore JIT. It notes the methods that a start needs, and at the next start prepares them on another
/// thread before they are called. It ignores a file that is missing or belongs to another build.
/// </summary>
internal static class JitProfile
{
    public static void Start()
    {
        ProfileOptimization.SetProfileRoot(Machine.DataFolder);
        ProfileOptimization.StartProfile("start.jit");
    }

    public static void Save() => ProfileOptimization.StartProfile(null);
}
