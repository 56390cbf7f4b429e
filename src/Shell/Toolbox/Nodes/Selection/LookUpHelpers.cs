namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

// Helpers that look a bound text up in a table of the template. An empty text changes nothing.

[Saved]
public class SelectColorItem
{
    public string key = "";
    public Colour color;
}

/// <summary>Colours the node's graphic by key; a bool dims it.</summary>
public class SelectColorHelper : DimmableHelper
{
    public List<SelectColorItem> list = [];
    public Colour defaultColor = Colour.White;

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        if (value != "")
            SetColor(list.Find(entry => entry.key == value)?.color ?? defaultColor);
    }
}

[Saved]
public class SelectImageItem
{
    public string key = "";
    public Texture? image;
}

/// <summary>Shows a picture by key; a bool dims it.</summary>
public class SelectImageHelper : PictureHelper
{
    public List<SelectImageItem> list = [];
    public Texture? defaultSprite;

    public override void BindData(string value)
    {
        if (value != "" && (list.Find(entry => entry.key == value)?.image ?? defaultSprite) is { } picture)
            ShowPicture(picture);
    }
}

[Saved]
public class SelectPositionItem
{
    public string key = "";
    public Vector3 position;
}

/// <summary>Places the node by key.</summary>
public class SelectLocationHelper : NodeHelper
{
    public List<SelectPositionItem> list = [];
    public Vector3 defaultPosition;
    public bool local;

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        if (value != "")
            SetPosition(list.Find(entry => entry.key == value)?.position ?? defaultPosition);
    }

    public void SetPosition(Vector3 position)
    {
        if (local)
            SceneObject.LocalPosition = position;
        else
            SceneObject.Position = position;
    }
}

[Saved]
public class SelectRectItem
{
    public string key = "";
    public Vector2 rect;
}

/// <summary>Sizes a rectangle and the cells of a grid by key.</summary>
public class SelectRectHelper : NodeHelper
{
    public List<SelectRectItem> list = [];
    public Vector2 defaultRect;
    public RectNode? rect;

    /// <summary>The rectangle keeps its size.</summary>
    public bool full;
    public GridGroup? grid;

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        if (value != "")
            SetRect(list.Find(entry => entry.key == value)?.rect ?? defaultRect);
    }

    public void SetRect(Vector2 size)
    {
        if (!full)
            rect?.Resize(size);
        grid?.cellSize = size;
        grid?.Arrange();
    }
}
