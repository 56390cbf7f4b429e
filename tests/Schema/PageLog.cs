namespace Hexmarch.Tests;

using Kiv;

/// <summary>Collects what requests write to a page's log.</summary>
public sealed class PageLog : IPageLog
{
    private readonly System.Collections.Concurrent.ConcurrentQueue<string> _lines = [];

    public string[] Lines => [.. _lines];

    public void Log(string type, string category, string value) =>
        _lines.Enqueue($"{type} {category} {value}".TrimEnd());
}
