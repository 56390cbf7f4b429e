namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Rendering;

/// <summary>
/// A line renderer for roads, outlines and beams. It lies flat in the plane whose normal is its object's forward
/// direction. Along it, the colour runs from the material's first to its second.
/// </summary>
public sealed class Ribbon : Component, IDynamicGeometry
{
    private static readonly Material Plain = new()
    {
        Name = "ribbon",
        Shader = "ribbon",
        Blend = BlendMode.Fade,
    };

    private readonly List<Vector3> _points = [];
    private Edge[] _edges = [];
    private (Vector3 Centre, float Radius) _bounds;
    private Material? _own;
    private Material _material = Plain;
    private float _width = 0.1f;
    private float _endWidth = -1;
    private bool _isLoop;
    private bool _isStale = true;
    private int _placement = -1;

    /// <summary>Both sides of the band at a point, and how far along it that is, in widths.</summary>
    private readonly record struct Edge(Vector3 Left, Vector3 Right, float Along, float Part);

    /// <summary>Shared with others, as <see cref="MeshRendererBase.Materials"/>.</summary>
    [Saved]
    public Material SharedMaterial
    {
        get
        {
            _own = null;
            return _material;
        }
        set
        {
            _material = value;
            _own = null;
        }
    }

    /// <summary>Reading makes a copy for this ribbon alone; an assigned material is shared.</summary>
    public Material Material
    {
        get => _own ??= _material = _material.Copy();
        set => SharedMaterial = value;
    }

    Material IDynamicGeometry.Material => _material;

    [Saved]
    public float Width
    {
        get => _width;
        set => Change(ref _width, value);
    }

    /// <summary>Below 0: the same as <see cref="Width"/>.</summary>
    [Saved]
    public float EndWidth
    {
        get => _endWidth;
        set => Change(ref _endWidth, value);
    }

    /// <summary>The last point is joined to the first.</summary>
    [Saved]
    public bool IsLoop
    {
        get => _isLoop;
        set => Change(ref _isLoop, value);
    }

    public IReadOnlyList<Vector3> Points => _points;

    public void SetPoints(params ReadOnlySpan<Vector3> points)
    {
        _points.Clear();
        _points.AddRange(points);
        _isStale = true;
    }

    public void SetPoints(IEnumerable<Vector3> points) => SetPoints([.. points]);

    public void Clear() => SetPoints();

    protected override void WhenShown() => DynamicGeometryList.Add(this);

    protected override void WhenHidden() => DynamicGeometryList.Remove(this);

    void IDynamicGeometry.Write(QuadWriter pen, in CameraView sight)
    {
        if (_isStale || _placement != SceneObject.PlacementVersion)
            Lay();
        if (_edges.Length == 0 || !sight.Frustum.Sees(_bounds.Centre, _bounds.Radius))
            return;
        var fromColour = ColourAt(_edges[0].Part);
        for (var i = 1; i < _edges.Length; i++)
        {
            ref readonly var from = ref _edges[i - 1];
            ref readonly var to = ref _edges[i];
            var toColour = ColourAt(to.Part);
            pen.Quad(from.Left, from.Right, to.Right, to.Left, fromColour, toColour, from.Along, to.Along);
            fromColour = toColour;
        }
    }

    private uint ColourAt(float part) => Vertex.Pack(Colour.Lerp(_material.Colour, _material.SecondColour, part));

    private void Change<T>(ref T field, T value)
    {
        field = value;
        _isStale = true;
    }

    /// <summary>Computes both edges at every point, with mitre joins.</summary>
    private void Lay()
    {
        _isStale = false;
        _placement = SceneObject.PlacementVersion;
        var closingPoints = _isLoop ? 1 : 0;
        var count = _points.Count < 2 ? 0 : _points.Count + closingPoints;
        if (_edges.Length != count)
            _edges = new Edge[count];
        if (count == 0)
            return;

        var facing = SceneObject.Forward;
        var length = 0f;
        for (var i = 1; i < count; i++)
            length += (At(i) - At(i - 1)).Length();
        var along = 0f;
        for (var i = 0; i < count; i++)
        {
            if (i > 0)
                along += (At(i) - At(i - 1)).Length();
            var part = length > 0 ? along / length : 0;
            var width = _endWidth < 0 ? _width : _width + (_endWidth - _width) * part;
            var side = Side(i, count, facing) * width / 2;
            _edges[i] = new(At(i) - side, At(i) + side, along / MathF.Max(_width, 0.001f), part);
        }
        _bounds = SphereAround(_edges);
    }

    private static (Vector3 Centre, float Radius) SphereAround(Edge[] edges)
    {
        var low = edges[0].Left;
        var high = low;
        foreach (var edge in edges)
        {
            low = Vector3.Min(low, Vector3.Min(edge.Left, edge.Right));
            high = Vector3.Max(high, Vector3.Max(edge.Left, edge.Right));
        }
        return ((low + high) / 2, (high - low).Length() / 2);
    }

    /// <summary>A closed band goes on with its first point, and comes from its last.</summary>
    private Vector3 At(int i) => _points[(i + _points.Count) % _points.Count];

    private Vector3 Side(int i, int count, Vector3 facing)
    {
        var isFirst = i == 0 && !_isLoop;
        var isLast = i == count - 1 && !_isLoop;
        var arriving = isFirst ? Vector3.Zero : (At(i) - At(i - 1)).Normalised();
        var leaving = isLast ? Vector3.Zero : (At(i + 1) - At(i)).Normalised();
        if (arriving == Vector3.Zero)
            arriving = leaving;
        if (leaving == Vector3.Zero)
            leaving = arriving;

        var side = Vector3.Cross(facing, arriving + leaving).Normalised();
        if (side == Vector3.Zero)
            return Vector3.Cross(facing, arriving).Normalised();
        // The mitre limit: twice the width.
        var stretch = Vector3.Dot(side, Vector3.Cross(facing, arriving).Normalised());
        return side / MathF.Max(stretch, 0.5f);
    }
}
