namespace Hexmarch.Engine.Documents;

/// <summary>An element's layout result, and its cached measurements since it last changed.</summary>
internal struct LayoutCache
{
    public float X;
    public float Y;
    public float Width;
    public float Height;

    /// <summary>Width of the parent's room: percentages of paddings and margins refer to it.</summary>
    public float RoomWidth;

    private (float Smallest, float Natural)? _widths;
    private (float Width, float Height) _first;
    private (float Width, float Height) _second;
    private byte _heights;
    private (float Width, float Height, bool IsFixed)? _arranged;

    public void Forget()
    {
        _widths = null;
        _heights = 0;
        _arranged = null;
    }

    public readonly (float Smallest, float Natural)? Widths => _widths;

    public void Remember((float, float) widths) => _widths = widths;

    public readonly float? HeightAt(float width)
    {
        if (_heights > 0 && _first.Width == width)
            return _first.Height;
        if (_heights > 1 && _second.Width == width)
            return _second.Height;
        return null;
    }

    public void Remember(float width, float height)
    {
        _second = _first;
        _first = (width, height);
        if (_heights < 2)
            _heights++;
    }

    /// <summary>Whether the inside was arranged in the same room already; notes the room if not.</summary>
    public bool IsArrangedIn(float width, float height, bool isFixed)
    {
        if (_arranged == (width, height, isFixed))
            return true;
        _arranged = (width, height, isFixed);
        return false;
    }
}
