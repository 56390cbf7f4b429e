namespace project.core.view;

/// <summary>How a step of a guide is shown.</summary>
public enum GuideMode
{
    /// <summary>Dims the screen around one element and points at it.</summary>
    Focus,

    /// <summary>Points at an element with a text bubble.</summary>
    Tip,

    /// <summary>A speaker and a line over the dimmed screen.</summary>
    Dialogue,

    /// <summary>A titled panel with one button over the dimmed screen.</summary>
    Teach,
}

/// <summary>One step as a <see cref="GuideFlow"/> plays it. Its texts are ready to be shown.</summary>
public sealed class GuideStep
{
    public string key = "";
    public GuideMode action;

    /// <summary>
    /// "auto" shows the step at once, "delay:1.5" after so many seconds. With "event:NAME" it is shown at once, and
    /// only that event ends it.
    /// </summary>
    public string trigger = "auto";

    /// <summary>The name of the element that a Focus or Tip step points at.</summary>
    public string target = "";
    public string title = "";
    public string desc = "";
    public string speaker = "";
    public string btnText = "";
    public bool skippable = true;
}
