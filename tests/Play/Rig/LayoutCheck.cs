namespace Hexmarch.Tests;

using System.Text.RegularExpressions;
using Hexmarch.Engine;
using Kiv;
using SkiaSharp;

/// <summary>Finds what a player would call a broken screen. Every screenshot of a test runs it.</summary>
public sealed partial class LayoutCheck
{
    /// <summary>Pixels by which rounding may put things beyond an edge.</summary>
    private const float Slack = 2;

    private readonly ScreenContent _screen = new();
    private readonly bool _hasTexts = Scenes.Find<GameCenter>() is not null;

    /// <summary>One line for each fault. It begins with its kind: clipped, overlaps, outside, covered, raw key, missing icon, Chinese.</summary>
    public static List<string> Faults() => [.. new LayoutCheck().FindFaults().Distinct()];

    private IEnumerable<string> FindFaults()
    {
        foreach (var item in _screen.Items)
        {
            if (item.MissingIcon != "")
                yield return $"missing icon: {item.MissingIcon} ({item.Path})";
            if (IsRawKey(item.Text))
                yield return $"raw key: {item}";
            else if (IsUntranslated(item.Text))
                yield return $"Chinese in the English interface: {item}";
            if (item.IsOnMap)
                continue;

            if (
                item.Lines.Select(line => EdgeThatCuts(item, Letters(line))).FirstOrDefault(edge => edge is not null) is
                { } edge
            )
            {
                yield return $"clipped: {item} reaches beyond {edge}";
            }

            if (Overlapping(item) is { } other)
                yield return $"overlaps: {item} and {other}";
            if (!item.IsControl || FillsWindow(item))
                continue;
            if (!Holds(ScreenContent.Window, Scrolled(item, item.Bounds)))
                yield return $"outside the window: {item}";
            else if (CoverOf(item) is { } cover)
                yield return $"covered: {item} by {cover}";
        }
    }

    private bool IsRawKey(string text)
    {
        if (!_hasTexts || text == "")
            return false;
        if (UpperCaseKey().IsMatch(text) || Placeholder().IsMatch(text))
            return true;
        // Rows of the tables have keys like "unit.archer".
        return RowKey().Match(text) is { Success: true } key
            && Localization.Instance.LocalKeys.Any(known => known.StartsWith(key.Groups[1].Value));
    }

    private bool IsUntranslated(string text) =>
        _hasTexts
        && Localization.Instance.Current == Language.English
        && Chinese().IsMatch(text)
        && text != Localization.LanguageToString(Language.Chinese);

    /// <summary>The clip, the background or the window that a line sticks out of; none when it fits or only scrolls.</summary>
    private static string? EdgeThatCuts(ScreenItem item, SKRect line)
    {
        var isOnGround = true;
        foreach (var around in item.SelfAndAncestors)
        {
            line = Scroll(around, line);
            if ((around.Clips || (isOnGround && around.HasGround)) && !Holds(around.Bounds, line))
                return around.Path;
            isOnGround &= !around.IsFree;
        }
        return Holds(ScreenContent.Window, line) ? null : "the window";
    }

    /// <summary>A later text on the same pixels, with no background between the two.</summary>
    private ScreenItem? Overlapping(ScreenItem item)
    {
        if (item.Lines.Length == 0)
            return null;
        var later = _screen.Items[(_screen.Items.IndexOf(item) + 1)..];
        foreach (var line in item.Lines.Select(line => item.Seen(Letters(line))))
        {
            foreach (var other in later.Where(other => !other.IsOnMap))
            {
                var shared = other
                    .Lines.Select(theirs => SKRect.Intersect(line, other.Seen(Letters(theirs))))
                    .FirstOrDefault(both => both is { Width: > Slack, Height: > Slack });
                if (shared.IsEmpty)
                    continue;
                var between = later.Take(later.IndexOf(other) + 1);
                if (!between.Any(cover => cover.HasGround && Holds(cover.Seen(cover.Bounds), shared)))
                    return other;
            }
        }
        return null;
    }

    /// <summary>What takes a press on the control's middle instead of it. A page, a mask or an open list does so on purpose.</summary>
    private ScreenItem? CoverOf(ScreenItem control)
    {
        var seen = control.Seen(control.Bounds);
        if (seen.Width < control.Bounds.Width / 2 || seen.Height < control.Bounds.Height / 2)
            return null;
        if (_screen.Pick(ScreenContent.Middle(seen)) is not { } top || top.SelfAndAncestors.Contains(control))
            return null;
        if (top.IsPopup && !control.IsPopup)
            return null;
        var between = _screen.Items.Take(_screen.Items.IndexOf(top) + 1).Skip(_screen.Items.IndexOf(control) + 1);
        return between.Any(item => FillsWindow(item) && (item.HasGround || item.IsControl)) ? null : top;
    }

    private static bool FillsWindow(ScreenItem item) => Holds(item.Bounds, ScreenContent.Window);

    /// <summary>Where a rectangle would be once every list around it has been scrolled to it.</summary>
    private static SKRect Scrolled(ScreenItem item, SKRect rect) =>
        item.SelfAndAncestors.Aggregate(rect, (moved, around) => Scroll(around, moved));

    private static SKRect Scroll(ScreenItem area, SKRect rect)
    {
        if (area.Scrolls.Across)
            (rect.Left, rect.Right) = (area.Bounds.MidX, area.Bounds.MidX);
        if (area.Scrolls.Down)
            (rect.Top, rect.Bottom) = (area.Bounds.MidY, area.Bounds.MidY);
        return rect;
    }

    /// <summary>A line without the empty room above and below its letters.</summary>
    private static SKRect Letters(SKRect line) => SKRect.Inflate(line, 0, -line.Height * 0.18f);

    private static bool Holds(SKRect outer, SKRect inner) =>
        inner.Left >= outer.Left - Slack
        && inner.Top >= outer.Top - Slack
        && inner.Right <= outer.Right + Slack
        && inner.Bottom <= outer.Bottom + Slack;

    [GeneratedRegex(@"\b[A-Z]{2,}(_[A-Z0-9]+)+\b")]
    private static partial Regex UpperCaseKey();

    [GeneratedRegex(@"^([a-z]\w+\.)[\w.]+$")]
    private static partial Regex RowKey();

    [GeneratedRegex(@"\{\d[^{}]*\}")]
    private static partial Regex Placeholder();

    [GeneratedRegex(@"\p{IsCJKUnifiedIdeographs}")]
    private static partial Regex Chinese();
}
