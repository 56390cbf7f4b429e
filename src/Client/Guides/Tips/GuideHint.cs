namespace Game.Scripts.Helper;

using Kiv;

/// <summary>
/// One thing to do on the way through a guide's step: open a panel, press an entry, drag. The
/// <see cref="GuideSpotlight"/> shows the first hint whose condition holds and whose targets are there. Hints keep no
/// state, so they are right whatever the player has done meanwhile.
/// </summary>
public sealed class GuideHint : NodeHelper
{
    /// <summary>Read in the page's whole state.</summary>
    public Condition? when;

    /// <summary>Names of widgets or buildings, of which the first that is there counts. Without any, the step's own.</summary>
    public List<string> target = [];

    /// <summary>The buildings that a drag from the target passes; it ends on the last.</summary>
    public List<string> to = [];

    /// <summary>A text key. Without one, the step's own text.</summary>
    public string text = "";

    /// <summary>There is nothing to press yet.</summary>
    public bool waits;

    public bool Holds => IsShown && Page is not null && when?.Holds(this, Page.state) != false;
}
