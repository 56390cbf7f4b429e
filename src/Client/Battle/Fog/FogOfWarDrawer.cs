namespace Fog;

using System.Numerics;
using Hexmarch;

/// <summary>Paints what the viewers reveal into a fog map: 255 is hidden, 0 is seen.</summary>
public abstract class FogOfWarDrawer
{
    protected FogOfWarMap _map = null!;

    /// <summary>Where a shape lands on the map, and the pixels that it may touch.</summary>
    public readonly struct DrawInfo
    {
        public readonly Vector2 fogCenterPos,
            fogForward,
            fogRadius;
        public readonly Vector2Int fogEyePos;

        /// <summary>Clockwise from straight up, in radians.</summary>
        public readonly float forwardAngle;
        public readonly int xMin,
            xMax,
            yMin,
            yMax;
        private readonly float _sin,
            _cos;

        public DrawInfo(FogOfWarMap map, in FogOfWarShape shape)
        {
            fogForward = shape.forward;
            forwardAngle = shape.absoluteOffset ? 0 : MathF.Atan2(fogForward.X, fogForward.Y);
            _sin = -MathF.Sin(forwardAngle);
            _cos = MathF.Cos(forwardAngle);

            var eye = new Vector2(shape.eyePosition.X, shape.eyePosition.Z);
            var eyePixel = Vector2.Round(map.WorldToFog(eye));
            fogEyePos = new((int)eyePixel.X, (int)eyePixel.Y);
            fogCenterPos = map.WorldToFog(eye + Rotate(shape.offset));
            fogRadius = shape.radius * map.pixelSize;
            if (shape.visibleCells is not null)
            {
                fogCenterPos = Vector2.Round(fogCenterPos);
                fogRadius = Vector2.Round(fogRadius);
            }

            var low = Vector2.Round(fogCenterPos - fogRadius);
            var high = Vector2.Round(fogCenterPos + fogRadius);
            xMin = Math.Max(0, (int)low.X);
            yMin = Math.Max(0, (int)low.Y);
            xMax = Math.Min(map.resolution.X - 1, (int)high.X);
            yMax = Math.Min(map.resolution.Y - 1, (int)high.Y);
        }

        public Vector2 Rotate(Vector2 pos) => new(pos.X * _cos - pos.Y * _sin, pos.Y * _cos + pos.X * _sin);
    }

    public void Initialise(FogOfWarMap map)
    {
        _map = map;
        OnInitialise();
    }

    public void UpdateOffset(Vector2 offset)
    {
        _map.offset = offset;
        _map.update = true;
    }

    public bool IsUpdate() => _map.update;

    /// <summary>Begins a drawing, at the map's present offset.</summary>
    public void Clear(byte value)
    {
        _map.update = false;
        OnClear(value);
    }

    public abstract void Draw(in FogOfWarShape shape);
    public abstract ReadOnlySpan<byte> GetValues();

    protected virtual void OnInitialise() { }

    protected abstract void OnClear(byte value);
}

/// <summary>Draws on the processor: a few hundred small discs cost less than a pass on the GPU would.</summary>
public sealed class SoftwareFogDrawer : FogOfWarDrawer
{
    /// <summary>Pixels over which a disc fades into the fog.</summary>
    private const float SoftEdge = 2;

    private byte[] _values = [];

    public override ReadOnlySpan<byte> GetValues() => _values;

    public override void Draw(in FogOfWarShape shape)
    {
        var info = new DrawInfo(_map, shape);
        for (var y = info.yMin; y <= info.yMax; y++)
        {
            for (var x = info.xMin; x <= info.xMax; x++)
            {
                ref var value = ref _values[y * _map.resolution.X + x];
                if (value != 0)
                    value = Math.Min(value, FogAt(new(x, y), info, shape.visibleCells));
            }
        }
    }

    protected override void OnInitialise() => _values = new byte[_map.resolution.X * _map.resolution.Y];

    protected override void OnClear(byte value) => Array.Fill(_values, value);

    private static byte FogAt(Vector2 pixel, in DrawInfo info, bool[]? mask)
    {
        if (mask is not null)
        {
            var inMask = pixel - info.fogCenterPos + info.fogRadius;
            var index = (int)(inMask.Y * (2 * info.fogRadius.X + 1) + inMask.X);
            if (index >= mask.Length || !mask[index])
                return byte.MaxValue;
        }
        var fromMiddle = pixel + new Vector2(0.5f) - info.fogCenterPos;
        var inside = (1 - (fromMiddle / info.fogRadius).Length()) * info.fogRadius.X;
        return (byte)(byte.MaxValue * (1 - Math.Clamp(inside / SoftEdge, 0, 1)));
    }
}
