namespace Hexmarch.Tests;

using Hexmarch.Servers;

/// <summary>Damages valid messages: their bytes, the values inside them, or what their compressed form says.</summary>
public sealed class Mutations(int seed)
{
    private static readonly byte[] Telling =
    [
        0x00,
        0x7F,
        0x80,
        0x90,
        0x91,
        0xC0,
        0xC1,
        0xC6,
        0xC9,
        0xCF,
        0xD3,
        0xDB,
        0xDD,
        0xDF,
        0xFF,
    ];
    private static readonly object?[] Odd =
    [
        null,
        true,
        -1,
        0,
        1,
        2,
        255,
        long.MaxValue,
        long.MinValue,
        1.5,
        "",
        "text",
        Array.Empty<byte>(),
        new byte[] { 0xC1 },
        Array.Empty<object>(),
        new object?[] { null, 1 },
        new Dictionary<string, object?> { ["key"] = null },
    ];

    private readonly Random _random = new(seed);

    public T Pick<T>(IReadOnlyList<T> choices) => choices[_random.Next(choices.Count)];

    /// <summary>
    /// A well-formed frame with a damaged body. A nested <see cref="Packed"/> is damaged inside its bytes.
    /// </summary>
    public byte[] FrameOf((int Code, object Body) sample)
    {
        var body = Encode(sample.Body) as byte[] ?? Pack.Write((object?[])Encode(sample.Body)!);
        var code = (byte)(_random.Next(20) == 0 ? _random.Next(128) : sample.Code);
        if (_random.Next(10) > 0)
        {
            byte[] intact = body is [] ? [0] : body;
            return FrameTests.Build(code, compress: false, _random.Next(3) == 0 ? Damage(body) : intact);
        }

        // The compressed stream itself, without the frame's header and length.
        var frame = FrameTests.Build(code, compress: true, [.. body, 0]);
        var stream = frame[(Array.FindIndex(frame, 1, digit => digit < 0x80) + 1)..];
        frame = FrameTests.Build(code, compress: false, Damage(stream));
        frame[0] |= 1;
        return frame;
    }

    /// <summary>Never empty.</summary>
    public byte[] Damage(byte[] valid)
    {
        List<byte> bytes = [.. valid, 0];
        for (var changes = _random.Next(1, 4); changes > 0; changes--)
        {
            var at = _random.Next(bytes.Count);
            switch (_random.Next(4))
            {
                case 0:
                    bytes[at] ^= (byte)(1 << _random.Next(8));
                    break;
                case 1:
                    bytes[at] = Pick(Telling);
                    break;
                case 2:
                    bytes.InsertRange(at, Enumerable.Repeat(Pick(Telling), _random.Next(1, 6)));
                    break;
                default:
                    bytes.RemoveRange(at + 1, bytes.Count - at - 1);
                    break;
            }
        }
        return [.. bytes];
    }

    private object? Encode(object? value) =>
        value switch
        {
            Packed packed => Pack.Write((object?[])Encode(packed.Values)!),
            object?[] values => Array.ConvertAll(values, item => _random.Next(12) == 0 ? Pick(Odd) : Encode(item)),
            _ => value,
        };
}

/// <summary>An array that travels as MessagePack bytes inside another.</summary>
public sealed record Packed(params object?[] Values);
