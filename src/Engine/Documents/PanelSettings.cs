namespace Hexmarch.Engine.Documents;

/// <summary>Puts a <see cref="Documents.Panel"/> on the screen. The documents of a scene share one.</summary>
public sealed class PanelSettings : Component
{
    /// <summary>The panel is there from the beginning, also while the object was never shown.</summary>
    public Panel Panel { get; } = new();

    /// <summary>Pixels per panel unit. It may change in every frame.</summary>
    [Saved]
    public float Scale
    {
        get => Panel.Scale;
        set => Panel.Scale = value;
    }

    protected override void WhenCreated() => Panel.Join();

    protected override void WhenDestroyed() => Panel.Leave();
}
