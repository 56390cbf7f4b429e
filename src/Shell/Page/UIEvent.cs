namespace Kiv;

using Hexmarch.Engine;

/// <summary>What happens to a piece of the interface, besides clicks and changed values. The numbers stand in saved layouts.</summary>
public enum UIEvent
{
    None, PullUp, PullDown, End, Start, Open, Close, Show, Hide, Submit, Confirm, Cancel, Enter, Move, Leave, TimeOut,
    Win, Lose, Down, Up, Switch, Create, Del, Select, Click, DoubleClick, LongPress, Touch, Edit, Ok, Refresh, Receive,
    Buy, Sell, Exchange, Join, Back, Add, Reduce, Ad, Free, Change, Drag, Drop, Upgrade, Next, Prev, Exit, Upload,
    Like, Collect, Copy, Share, Follow, Ready, Out, Feedback, Sync, Remove, Lock, UnLock, Recruit, All, Search, Send,
}
