namespace project.core.view;

using System.Globalization;
using Hexmarch;
using Hexmarch.Engine.Documents;

/// <summary>
/// A lesson in one of the two lists. Lessons open in order: each when the one before it is finished, or when it comes next.
/// </summary>
/// <param name="Record">its row of the table "mapSingle"</param>
/// <param name="IsFinished">the player has finished it</param>
/// <param name="IsNext">the player goes on with it</param>
internal sealed record LessonEntry(Json Record, bool IsFinished, bool IsLocked, bool IsNext)
{
    public int Id => Record["id"].Int;

    /// <param name="from">
    /// The next lesson is the first from this one on that is still to do, else the first before it: whoever has left one out goes on.
    /// </param>
    public static List<LessonEntry> Read(Json list, IReadOnlySet<int>? finishedIds, int from)
    {
        var next = list.Where(record => !IsDone(record)).OrderBy(record => record["id"].Int < from).FirstOrDefault();
        var entries = new List<LessonEntry>();
        foreach (var record in list)
        {
            var isNext = record == next;
            var isLocked = !IsDone(record) && !isNext && entries is [.., { IsFinished: false }];
            entries.Add(new(record, IsDone(record), isLocked, isNext));
        }
        return entries;

        bool IsDone(Json record) => finishedIds?.Contains(record["id"].Int) == true;
    }

    public void MarkRow(Element row)
    {
        row.SetClass("guide-item--finished", IsFinished);
        row.SetClass("guide-item--locked", IsLocked);
        row.SetClass("guide-item--next", IsNext);
    }

    /// <summary>The key "2.orders" belongs to level 2. A key without a number gets no tag.</summary>
    public void AddLevelTag(Element nameRow)
    {
        var head = Record["key"].Text.Split('.')[0];
        if (int.TryParse(head, CultureInfo.InvariantCulture, out var level))
            nameRow.Append(new GameLabel($"GUIDE_LEVEL_{level}"), $"guide-item-tag guide-tag--{level}");
    }
}
