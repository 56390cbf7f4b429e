namespace project.core.view;

using System.Globalization;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.game.define;

/// <summary>A lesson in one of the two lists. Lessons open in order: each when the one before it is finished.</summary>
/// <param name="Record">its row of the table "mapSingle"</param>
/// <param name="IsFinished">the player has finished it</param>
/// <param name="IsNext">it is the first that is not finished</param>
internal sealed record LessonEntry(Json Record, bool IsFinished, bool IsLocked, bool IsNext)
{
    /// <summary>The lessons, as the table has them.</summary>
    public static Json Rows => Define.LoadData(SingleMapData.type, SingleMapData.fields);

    public int Id => Record["id"].Int;

    public static List<LessonEntry> Read(Json list, IReadOnlySet<int> finishedIds)
    {
        var entries = new List<LessonEntry>();
        foreach (var record in list)
        {
            var isFinished = finishedIds.Contains(record["id"].Int);
            var isLocked = !isFinished && entries is [.., { IsFinished: false }];
            var isNext = !isFinished && entries.TrueForAll(earlier => earlier.IsFinished);
            entries.Add(new(record, isFinished, isLocked, isNext));
        }
        return entries;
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
