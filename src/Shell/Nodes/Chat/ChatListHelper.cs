namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// Shows the messages of the present channel, oldest first. It follows a list that grows at its end and loses its oldest
/// messages, and starts afresh when it gets another list. Its data key names an object with an array for each channel.
/// </summary>
public class ChatListHelper : NodeHelper, IDragEnd
{
    private const float HalfALine = 20;

    private readonly List<SceneObject> _messages = [];

    /// <summary>What the messages show.</summary>
    private readonly Queue<Json> _lines = [];
    private Json _list = Json.Missing;
    private bool _scrollsToEnd;

    /// <summary>The template of another player's message.</summary>
    public SceneObject? other;

    /// <summary>The template of the player's own.</summary>
    public SceneObject? self;

    /// <summary>The parent of the messages; the node's own object when it is not set.</summary>
    public SceneObject? content;
    public SceneObject? empty;

    /// <summary>The scrolled column, which is sized to the messages. A styled column needs none.</summary>
    public RectNode? rect;

    /// <summary>The visible height of that column.</summary>
    public int offsetHeight;

    /// <summary>Pulling beyond an end raises <see cref="UIEvent.PullUp"/> or <see cref="UIEvent.PullDown"/>.</summary>
    public bool refresh;

    /// <summary>The flag of a message that the player wrote.</summary>
    public SelectKey selfKey = SelectKey.None;
    public SelectKey channelKey = SelectKey.None;

    public override BindDataType bindDataType => BindDataType.All;
    public override IEnumerable<NodeAction> Actions => refresh ? [UIEvent.PullUp, UIEvent.PullDown] : [];

    public override void Init()
    {
        base.Init();
        content ??= SceneObject;
    }

    public override void BindData(Json obj)
    {
        var list = Pick(dataKey)[Pick(channelKey).Text];
        if (!ReferenceEquals(list, _list))
        {
            _messages.ForEach(message => message.Destroy());
            _messages.Clear();
            _lines.Clear();
        }
        _list = list;
        BindList(list);
    }

    public override void BindList(Json array)
    {
        var followsNews = _messages.Count == 0 || IsAtEnd || selfKey.Get(array[array.Count - 1]).Flag;
        while (_lines.TryPeek(out var oldest) && !ReferenceEquals(oldest, array[0]))
            RemoveOldest();
        var shown = _messages.Count;
        for (var i = shown; i < array.Count; i++)
            Append(ElementAt(array, i));
        empty?.Active = _messages.Count == 0;
        rect?.Height = GetHeight();
        // A player who reads older messages is not pulled away.
        if (_messages.Count == shown)
            return;
        if (rect is null)
            _scrollsToEnd |= followsNews;
        else
            rect.AnchoredPosition = new(0, Math.Max(0, rect.Height - offsetHeight));
    }

    public float GetHeight()
    {
        var height = _messages.Sum(message => message.Get<ChatItemHelper>()?.GetHeight() ?? 0);
        if (content!.Get<ColumnGroup>() is not { } column)
            return height;
        return height + column.spacing * Math.Max(0, _messages.Count - 1) + column.padding.top + column.padding.bottom;
    }

    public void OnDragEnd(PointerInfo pointer)
    {
        if (
            refresh
            && SceneObject.Get<ScrollArea>() is { } area
            && PullHelper.PullOf(area, horizontal: false) is { } pull
        )
        {
            Emit(pull);
        }
    }

    private bool IsAtEnd =>
        content!.FindAbove<ScrollArea>() is not { } area || area.Offset.Y >= area.Longest.Y - HalfALine;

    /// <summary>A styled column has its new height only after the layout.</summary>
    protected override void EachFrame()
    {
        if (_scrollsToEnd && content!.FindAbove<ScrollArea>() is { } area)
            area.Offset = area.Longest;
        _scrollsToEnd = false;
    }

    /// <summary>What the player reads stays where it is.</summary>
    private void RemoveOldest()
    {
        if (_messages.Count > 1 && content!.FindAbove<ScrollArea>() is { } area)
            area.Offset -= new Vector2(0, _messages[0].LocalPosition.Y - _messages[1].LocalPosition.Y);
        _messages[0].Destroy();
        _messages.RemoveAt(0);
        _lines.Dequeue();
    }

    private void Append(Json message)
    {
        var copy = ModelTools.Create((selfKey.Get(message).Flag ? self : other)!, content);
        if (rect is not null)
            copy.GetOrAdd<RectNode>().Width = rect.Width;
        _messages.Add(copy);
        _lines.Enqueue(message);
        BindItem(Of<ChatItemHelper>(copy)!, -1, message);
        copy.Active = true;
    }
}
