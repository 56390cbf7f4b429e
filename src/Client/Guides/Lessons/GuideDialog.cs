namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.game.view;

/// <summary>The main menu's list of lessons: the player picks one that is open, and starts it.</summary>
public sealed class GuideDialog() : ListDialog(TemplateName)
{
    public const string TemplateName = "GuideDialog";

    private Action? _onClose;

    /// <param name="list">rows of the table "mapSingle"</param>
    /// <param name="finishedIds">the lessons that the player has finished</param>
    /// <param name="onConfirm">gets the id of the lesson to play</param>
    /// <param name="onClose">runs however the dialog closes, and before the other two</param>
    /// <param name="onEdit">gives every lesson an edit button</param>
    public void Show(
        Json list,
        IReadOnlySet<int> finishedIds,
        Action<int>? onConfirm,
        Action? onClose,
        Action<int>? onEdit
    )
    {
        Begin(onConfirm);
        ListContainer.Content.Style.FlexDirection = Direction.Row;
        _onClose = onClose;
        var lessons = LessonEntry.Read(list, finishedIds);
        foreach (var (index, lesson) in lessons.Index())
        {
            var row = AddLesson(lesson, number: index + 1);
            if (onEdit is not null)
                AddEditButton(row, () => onEdit(lesson.Id));
        }
        ListContainer.IsDisplayed = lessons.Count > 0;
        Part("empty-tip").IsDisplayed = lessons.Count == 0;
        var finished = lessons.Count(lesson => lesson.IsFinished);
        Part<GameLabel>("progress").text = Texts.Translate("GUIDE_PROGRESS", finished, lessons.Count);
        ShowDialog();
    }

    public override void Hide()
    {
        var onClose = _onClose;
        _onClose = null;
        base.Hide();
        onClose?.Invoke();
    }

    private Element AddLesson(LessonEntry lesson, int number)
    {
        var row = AddRow(lesson.Id, "guide-item", canBePicked: !lesson.IsLocked);
        lesson.MarkRow(row);
        row.Append(new GameLabel($"{number}"), "guide-item-index list-item-secondary");
        var mapFile = Game.Global.SingleMapWithId(lesson.Record["mapId"].Text);
        var picture = row.Append(new MapPicture(mapFile), "guide-item-picture");
        picture
            .Append("guide-item-emblem")
            .Append(new IconView(), "guide-item-icon")
            .Load("Map", lesson.Record["icon"].Text);

        var info = row.Append("guide-item-info");
        var nameRow = info.Append("guide-item-name-row");
        lesson.AddLevelTag(nameRow);
        nameRow.Append(new GameLabel(lesson.Record["name"].Text), "guide-item-name list-item-primary");
        if (lesson.Record["desc"].Text is { Length: > 0 } desc)
            info.Append(new GameLabel(desc), "guide-item-desc list-item-secondary");

        if (lesson.IsFinished)
            row.Append("guide-item-stamp").Append("guide-stamp-icon");
        if (lesson.IsNext)
            row.Append(new GameLabel("GUIDE_PLAY_NEXT"), "guide-item-next");
        if (lesson.IsLocked)
        {
            row.Append("guide-item-lock");
            row.OnClick(() => Toast.Info(Texts.Translate("GUIDE_LOCKED", number - 1)));
        }
        return row;
    }

    private void AddEditButton(Element row, Action edit)
    {
        var button = row.Append(new Button { Name = "guide-item-edit" }, "guide-item-edit");
        button.Append("guide-item-edit-icon").IgnorePointer();
        button.On<Click>(click =>
        {
            click.Stop();
            Hide();
            edit();
            ViewTools.Play(SoundType.Click);
        });
    }
}
