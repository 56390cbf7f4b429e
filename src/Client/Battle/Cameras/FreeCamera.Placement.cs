namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Where the camera stands for a point and a zoom, and what it sees from there.</summary>
public partial class FreeCamera
{
    /// <summary>Degrees. At 90 a very wide window would see an endless width.</summary>
    private const float WidestHalfAngle = 80;

    private float HalfFov => Camera.FieldOfView / 2;

    private float Aspect
    {
        get
        {
            var screen = SystemInput.screenSize;
            if (screen.Y <= 0)
                screen = new(Camera.PixelSize.X, Camera.PixelSize.Y);
            return screen.Y > 0 ? screen.X / screen.Y : 1;
        }
    }

    public static float HeightOfZoom(float zoom) => 8 * zoom + 4;

    public static float ZoomOfHeight(float height) => (height - 4) / 8;

    public float GetAngle() => GetAngle(process);

    /// <summary>The pitch at a zoom.</summary>
    public float GetAngle(float zoom) =>
        zoom < baseProcess ? MathTools.Lerp(minAngle, maxAngle, zoom / baseProcess) : maxAngle;

    /// <summary>How far ahead a ray meets the ground that leaves so many degrees off the vertical.</summary>
    public static float GetAngleOffset(float height, float degrees) => MathF.Tan(degrees * Vectors.ToRadians) * height;

    /// <summary>From the point looked at to the camera, before it is turned.</summary>
    public Vector3 GetProcessOffset(float zoom) => GetProcessOffset(zoom, GetAngle(zoom));

    private Vector3 GetProcessOffset(float zoom, float pitch)
    {
        var height = HeightOfZoom(zoom);
        return new(_offsetX, height, -GetAngleOffset(height, 90 - pitch));
    }

    public Vector3 GetProcessPosition(Vector3 point, float zoom) => point + GetProcessOffset(zoom);

    /// <summary>Half the width and half the depth that are seen from this height.</summary>
    public float GetOffsetX(float height) => GetAngleOffset(height, Math.Min(HalfFov * Aspect, WidestHalfAngle));

    public float GetOffsetZ(float height) => GetAngleOffset(height, HalfFov);

    /// <summary>The near left and the far right corner of what an unturned camera sees, as x and z from the point looked at.</summary>
    public (Vector2 Behind, Vector2 Ahead) GetSeenCorners(float zoom) => GetSeenCorners(zoom, GetAngle(zoom));

    public (Vector2 Behind, Vector2 Ahead) GetSeenCorners(float zoom, float pitch)
    {
        var offset = GetProcessOffset(zoom, pitch);
        var aside = GetOffsetX(offset.Y);
        var near = GetAngleOffset(offset.Y, 90 - pitch - HalfFov) + offset.Z;
        var far = GetAngleOffset(offset.Y, 90 - pitch + HalfFov) + offset.Z;
        return (new(-aside, near), new(aside, far));
    }

    public void UpdateRotation(float zoom)
    {
        process = Math.Max(min, Math.Min(max, zoom));
        SceneObject.Angles = new(GetAngle(), _roundAngle, 0);
        SystemInput.process = process;
    }

    public void UpdatePosition(Vector3 center, float zoom)
    {
        var offset = LookOffset(zoom);
        var position =
            view == View.Center ? InsideBounds(center) + offset : SeeingInsideBounds(center + offset, GetAngle(zoom));
        SceneObject.Position = position;
        SystemInput.y = position.Y;
        postProcessHandle?.SetHeight(position.Y);

        var half = new Vector2(GetOffsetX(position.Y), GetOffsetZ(position.Y));
        if (view == View.Center)
            half = FarthestSeen(position.Y, GetAngle(zoom)) / 1.5f;
        SystemInput.SetArea(position - offset, new(2 * half.X, 0, 2 * half.Y));
    }

    private Vector3 LookOffset(float zoom) =>
        view == View.Center ? Turned(GetProcessOffset(zoom)) : GetProcessOffset(zoom);

    private Vector3 Turned(Vector3 way) =>
        Vector3.Transform(way, Quaternion.CreateFromAxisAngle(Vector3.UnitY, _roundAngle * Vectors.ToRadians));

    private Vector3 InsideBounds(Vector3 point) =>
        new(Math.Clamp(point.X, -maxWidth, maxWidth), point.Y, Math.Clamp(point.Z, -maxHeight, maxHeight));

    private Vector3 SeeingInsideBounds(Vector3 position, float pitch)
    {
        var freeWidth = Math.Max(0, maxWidth - GetOffsetX(position.Y));
        var far = maxHeight - GetAngleOffset(position.Y, 90 - pitch + HalfFov);
        var near = -maxHeight - GetAngleOffset(position.Y, 90 - pitch - HalfFov);
        var z = far < near ? (far + near) / 2 : Math.Clamp(position.Z, near, far);
        return new(Math.Clamp(position.X, -freeWidth, freeWidth), position.Y, z);
    }

    /// <summary>
    /// How far the picture reaches from the point looked at, along x and z. Elements are shown within 1.5 times the
    /// published area: in a narrow window or a turned view they would otherwise vanish before the player's eyes.
    /// </summary>
    private Vector2 FarthestSeen(float height, float pitch)
    {
        const float Margin = 1;
        var upperEdge = Math.Min(90 - pitch + HalfFov, WidestHalfAngle);
        var ahead = GetAngleOffset(height, upperEdge) - GetAngleOffset(height, 90 - pitch);
        var distance = height / MathF.Cos(upperEdge * Vectors.ToRadians);
        var aside = distance * MathF.Sin(HalfFov * Vectors.ToRadians) * Aspect;
        var left = Vector3.Abs(Turned(new(-aside, 0, ahead)));
        var right = Vector3.Abs(Turned(new(aside, 0, ahead)));
        return MathTools.ToVector2(Vector3.Max(left, right)) + new Vector2(Margin);
    }
}
