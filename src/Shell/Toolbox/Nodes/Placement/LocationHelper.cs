namespace Kiv;

using System.Numerics;

/// <summary>Stands at one of two places, as a flag says that another node passes on.</summary>
public class LocationHelper : NodeHelper
{
    public Vector2 showPosition;
    public Vector2 hidePosition;
    public bool local;

    public override void BindData(bool value) => SetPosition(new(value ? showPosition : hidePosition, 0));

    public void SetPosition(Vector3 position)
    {
        if (local)
            SceneObject.LocalPosition = position;
        else
            SceneObject.Position = position;
    }
}

/// <summary>Jumps to the pointer when another node passes true on.</summary>
public class ScreenLocationHelper : NodeHelper
{
    public Vector2 offset;

    public override void BindData(bool value)
    {
        if (value)
            SceneObject.Position = new(SystemInput.cp + offset, 0);
    }
}
