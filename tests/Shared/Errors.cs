namespace Hexmarch.Tests;

using Xunit.Sdk;

/// <summary>
/// The errors that the running test has logged. The game catches exceptions and goes on, so an error in the log fails
/// the test unless the test claims it with <see cref="Expect"/> or <see cref="Allow"/>.
/// </summary>
public static class Errors
{
    /// <summary>A broken rule logs millions of lines; the first different ones tell enough.</summary>
    private const int MaxKept = 1000;

    private static readonly Lock Gate = new();
    private static readonly List<string> Unclaimed = [];
    private static readonly List<string> Allowed = [];

    /// <summary>
    /// Call it afterwards: asserts that an error with this text in it was logged, and claims all such.
    /// </summary>
    public static void Expect(string fragment)
    {
        lock (Gate)
        {
            if (Claim(fragment) == 0)
                throw new XunitException($"No error with \"{fragment}\" was logged. Logged:\n{Summary()}");
        }
    }

    /// <summary>
    /// Errors with this text in it, before or after the call, do not fail this test. For random bad input.
    /// </summary>
    public static void Allow(string fragment)
    {
        lock (Gate)
        {
            Allowed.Add(fragment);
            Claim(fragment);
        }
    }

    /// <summary>
    /// Fails if an error was logged that nobody claimed. Runs after every test; long tests may ask earlier.
    /// </summary>
    public static void ExpectNone()
    {
        lock (Gate)
        {
            if (Unclaimed.Count == 0)
                return;
            var summary = Summary();
            Unclaimed.Clear();
            throw new XunitException($"Errors were logged that the test did not expect:\n{summary}");
        }
    }

    internal static void Record(string text)
    {
        lock (Gate)
        {
            if (Unclaimed.Count >= MaxKept || Allowed.Exists(text.Contains))
                return;
            if (!Unclaimed.Contains(text))
                Unclaimed.Add(text);
        }
    }

    internal static void Reset()
    {
        lock (Gate)
        {
            Unclaimed.Clear();
            Allowed.Clear();
        }
    }

    private static int Claim(string fragment) => Unclaimed.RemoveAll(text => text.Contains(fragment));

    private static string Summary() => string.Join('\n', Unclaimed.Take(5));
}
