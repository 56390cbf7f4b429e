namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

/// <summary>
/// Takes back the values of a <see cref="StreamWriter"/> in their order. Reading past the end throws.
/// </summary>
public sealed class StreamReader(object?[]? values = null)
{
    private object?[] _values = values ?? [];
    private int _position;

    /// <summary>All values, read or not.</summary>
    public int Count => _values.Length;

    public bool IsAtEnd => _position >= Count;

    public void SetReadStream(object?[]? values, int position = 0)
    {
        _values = values ?? [];
        _position = position;
    }

    /// <summary>A reader that goes on from the same value.</summary>
    public StreamReader Copy() => new(_values) { _position = _position };

    public object? PeekNext() => new Items(_values)[_position];

    public object? ReceiveNext() => new Items(_values)[_position++];

    /// <summary>A value of a type that has a formatter has travelled as bytes, and is decoded here.</summary>
    public T ReceiveNext<T>()
    {
        var value = ReceiveNext();
        if (SerializeTypes.GetFormatter<T>() is { } formatter)
        {
            return (T)
                formatter.Deserialize(
                    value as byte[] ?? throw new InvalidDataException($"a {typeof(T).Name} travels as bytes")
                )!;
        }

        return (T)Items.ConvertTo(value, typeof(T))!;
    }

    /// <summary>False at the end of the stream, and the value stays as it was.</summary>
    public bool DeSerialize<T>(ref T value)
    {
        if (IsAtEnd)
            return false;
        value = ReceiveNext<T>();
        return true;
    }
}
