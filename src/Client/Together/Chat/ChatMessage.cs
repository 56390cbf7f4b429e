namespace project.core.view;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>A player's phrase. It enters at the right edge, at a random height, and crosses the screen once.</summary>
public sealed class ChatMessage : Element
{
    /// <summary>Units per second.</summary>
    private const float ScrollSpeed = 225;

    /// <summary>Milliseconds that the message gets to be laid out before it starts.</summary>
    private const int StartDelay = 50;
    private const float AssumedScreenWidth = 1080;
    private const float AssumedLineWidth = 300;

    /// <summary>
    /// Phrases of one player at once. Whoever keeps to the pause between two phrases never has more; a changed client could hide the
    /// battle behind them.
    /// </summary>
    private const int MostOfPlayer = 7;

    private readonly int _identity;
    private readonly Element _content;
    private float _scrollX;
    private double _movedAt;

    /// <param name="message">the key of a phrase</param>
    /// <param name="identity">the sender's seat, which gives the name its colour</param>
    public ChatMessage(string name, string message, int identity)
    {
        _identity = identity;
        AddClass("chat-message-container");
        Style.Top = Length.Percent(float.Lerp(10, 60, Random.Shared.NextSingle()));
        _content = this.Append("chat-message");
        _content.Style.Visibility = Visibility.Hidden;

        // Both texts come from another player, so inline tags are shown as plain text.
        var sender = _content.Append(GameLabel.Plain(Localization.Pair(name, "")), "chat-message-name");
        sender.Style.Color = SideLook.OnPaper(SideLook.OfSide(identity));
        var phrase = _content.Append(new GameLabel(message), "chat-message-text");
        phrase.Inner.IsRich = false;

        this.IgnorePointer();
        After(StartDelay, Start);
    }

    public static void Show(string name, string message, int identity)
    {
        if (DialogView.GetActiveRoot() is not { } root)
            return;
        var earlier = root.FindAll<ChatMessage>().FindAll(line => line._identity == identity);
        if (earlier.Count == MostOfPlayer)
            earlier[0].Remove();
        root.Add(new ChatMessage(name, message, identity));
    }

    public static void ClearAll() =>
        DialogView.GetActiveRoot()?.FindAll<ChatMessage>().ForEach(message => message.Remove());

    private void Start()
    {
        MoveTo(Width > 0 ? Width : AssumedScreenWidth);
        _content.Style.Visibility = null;
        Every(ViewTools.TickInterval, ScrollTick);
    }

    private void ScrollTick()
    {
        // There is at most one tick a frame, so counting ticks would make a line crawl on a slow machine.
        MoveTo(_scrollX - ScrollSpeed * (float)(Stage.Clock.RealTime - _movedAt));
        var lineWidth = _content.Width > 0 ? _content.Width : AssumedLineWidth;
        if (_scrollX < -lineWidth)
            Remove();
    }

    private void MoveTo(float x)
    {
        _scrollX = x;
        _movedAt = Stage.Clock.RealTime;
        _content.Style.Translate = (x, 0);
    }
}
