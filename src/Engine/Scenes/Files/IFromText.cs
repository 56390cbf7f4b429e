namespace Hexmarch.Engine;

/// <summary>A kind of value that template files write as a text of its own form.</summary>
public interface IFromText<T>
    where T : class, IFromText<T>
{
    /// <summary>Throws a <see cref="FormatException"/> that says what was expected.</summary>
    static abstract T FromText(string text);
}
