namespace Hexmarch.Engine.Documents;

// The keywords of the style sheets as enumerations: "flex-start" is Start, "space-between" is SpaceBetween.

public enum DisplayStyle
{
    Flex,
    None,
}

public enum Visibility
{
    Visible,
    Hidden,
}

public enum Position
{
    Relative,
    Absolute,
}

public enum Overflow
{
    Visible,
    Hidden,
}

public enum Direction
{
    Column,
    Row,
    ColumnReverse,
    RowReverse,
}

public enum Wrapping
{
    NoWrap,
    Wrap,
    WrapReverse,
}

/// <summary>Where children stand along the direction of their parent.</summary>
public enum Justify
{
    Start,
    Center,
    End,
    SpaceBetween,
    SpaceAround,
    SpaceEvenly,
}

/// <summary>Where children stand across the direction of their parent; <c>Auto</c> leaves it to the parent.</summary>
public enum Align
{
    Auto,
    Stretch,
    Start,
    Center,
    End,
    SpaceBetween,
    SpaceAround,
}

public enum FontWeight
{
    Normal,
    Bold,
}

public enum FontStyle
{
    Normal,
    Italic,
}

public enum WhiteSpace
{
    Normal,
    NoWrap,
}
