namespace Hexmarch.Engine.Canvases;

using Hexmarch.Engine.Documents;

/// <summary>A graphic that a box measures as its content and that takes the box's text style.</summary>
internal interface IBoxContent
{
    (float Smallest, float Natural) MeasureWidths();
    float MeasureHeight(float width);
    void TakeStyle(ComputedStyle style);
}

/// <summary>
/// The element of a <see cref="StyledBox"/>. It belongs to no panel: the canvas paints it and dispatches pointer
/// events.
/// </summary>
internal sealed class BoxElement(StyledBox box) : Element
{
    private readonly IBoxContent? _content = box.SceneObject.Get<IBoxContent>();

    public StyledBox Box => box;

    protected internal override bool HasContent => _content is not null;

    protected internal override (float Smallest, float Natural) MeasureWidths() => Styled().MeasureWidths();

    protected internal override float MeasureHeight(float width) => Styled().MeasureHeight(width);

    public void StyleContent() => _content?.TakeStyle(Computed);

    private IBoxContent Styled()
    {
        StyleContent();
        return _content!;
    }
}
