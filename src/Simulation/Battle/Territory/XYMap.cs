namespace Core.Utils;

using Hexmarch;

/// <summary>
/// A two-dimensional table with a value per cell. With <c>center</c> set, coordinates are relative to the centre: a
/// table of 10 columns has -5 to 4. Reading outside the table gives the default; writing there throws.
/// </summary>
public sealed class XYMap<T>(int width, int height)
{
    // Columns are allocated on first use, because maps may be large and sparse.
    private readonly T[]?[] _map = new T[]?[width];

    public int Width => width;
    public int Height => height;

    public T? Get(int x, int y) => In(x, y) ? (_map[x] ??= new T[height])[y] : default;

    public T? Get(int x, int y, bool center) => center ? Get(GetX(x), GetY(y)) : Get(x, y);

    public T? Get(Vector2Int p, bool center) => Get(p.X, p.Y, center);

    public void Set(int x, int y, T value) => (_map[x] ??= new T[height])[y] = value;

    public void Set(int x, int y, T value, bool center)
    {
        if (center)
            Set(GetX(x), GetY(y), value);
        else
            Set(x, y, value);
    }

    public void Set(Vector2Int p, T value, bool center) => Set(p.X, p.Y, value, center);

    /// <summary>Whether the cell is not null. For value types this is true once the column is allocated.</summary>
    public bool Has(int x, int y) => In(x, y) && _map[x] is { } column && column[y] is not null;

    public bool Has(int x, int y, bool center) => center ? Has(GetX(x), GetY(y)) : Has(x, y);

    public bool Has(Vector2Int p, bool center) => Has(p.X, p.Y, center);

    public bool In(int x, int y) => x >= 0 && x < width && y >= 0 && y < height;

    public bool In(int x, int y, bool center) => center ? In(GetX(x), GetY(y)) : In(x, y);

    public bool In(Vector2Int p, bool center) => In(p.X, p.Y, center);

    public int GetX(int value) => value + width / 2;

    public int GetY(int value) => value + height / 2;

    public int GetX(float value) => (int)Math.Round(width / 2 + value, MidpointRounding.AwayFromZero);

    public int GetY(float value) => (int)Math.Round(height / 2 + value, MidpointRounding.AwayFromZero);

    public int GetRealX(int value) => value - width / 2;

    public int GetRealY(int value) => value - height / 2;

    public Vector2Int GetKey(int x, int y, bool center) => center ? new(GetRealX(x), GetRealY(y)) : new(x, y);

    /// <summary>Column by column, rows ascending.</summary>
    public void ForEach(Action<Vector2Int, T> callback, bool center)
    {
        for (var x = 0; x < width; x++)
        {
            for (var y = 0; y < height; y++)
            {
                if (Has(x, y))
                    callback(GetKey(x, y, center), _map[x]![y]);
            }
        }
    }

    public void Clear() => Array.Clear(_map);
}

/// <summary>
/// An <see cref="XYMap{T}"/> for very large sparse maps, stored in square chunks of <c>multiple</c> cells a side.
/// </summary>
public sealed class XYBigMap<T>(int x, int y, int multiple)
{
    private readonly XYMap<XYMap<T>> _map = new((x + multiple - 1) / multiple, (y + multiple - 1) / multiple);

    public T? Get(int x, int y) =>
        In(x, y) && _map.Get(x / multiple, y / multiple) is { } chunk ? chunk.Get(x % multiple, y % multiple) : default;

    public T? Get(Vector2Int p, bool center) => center ? Get(GetX(p.X), GetY(p.Y)) : Get(p.X, p.Y);

    public void Set(int x, int y, T value)
    {
        if (_map.Get(x / multiple, y / multiple) is not { } chunk)
            _map.Set(x / multiple, y / multiple, chunk = new(multiple, multiple));
        chunk.Set(x % multiple, y % multiple, value);
    }

    public void Set(Vector2Int p, T value, bool center)
    {
        if (center)
            Set(GetX(p.X), GetY(p.Y), value);
        else
            Set(p.X, p.Y, value);
    }

    public bool Has(int x, int y) =>
        In(x, y) && _map.Get(x / multiple, y / multiple) is { } chunk && chunk.Has(x % multiple, y % multiple);

    public bool Has(Vector2Int p, bool center) => center ? Has(GetX(p.X), GetY(p.Y)) : Has(p.X, p.Y);

    public bool In(int column, int row) => column >= 0 && column < x && row >= 0 && row < y;

    public bool In(Vector2Int p, bool center) => center ? In(GetX(p.X), GetY(p.Y)) : In(p.X, p.Y);

    public int GetX(int value) => value + x / 2;

    public int GetY(int value) => value + y / 2;

    public Vector2Int GetKey(int column, int row, bool center) =>
        center ? new(column - x / 2, row - y / 2) : new(column, row);

    /// <summary>Column by column, rows ascending.</summary>
    public void ForEach(Action<Vector2Int, T> callback, bool center)
    {
        for (var column = 0; column < x; column++)
        {
            for (var row = 0; row < y; row++)
            {
                if (Has(column, row))
                    callback(GetKey(column, row, center), Get(column, row)!);
            }
        }
    }
}
