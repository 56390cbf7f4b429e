namespace project.core.view;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// A picture of content/icons. These have one colour, so the element gets the class "icon--KEY", by which the style
/// sheets tint it.
/// </summary>
public sealed class IconView : Element
{
    private string _tintClass = "";

    /// <summary>The last requested path, if no such icon exists.</summary>
    public string MissingPath { get; private set; } = "";

    /// <summary>False, and nothing changes, when there is no such picture.</summary>
    public bool Load(string folder, string key)
    {
        if (key == "" || Resource.LoadAsset<Texture>($"Icons/{folder}/{key}") is not { } picture)
        {
            MissingPath = key == "" ? "" : $"Icons/{folder}/{key}";
            return false;
        }
        MissingPath = "";
        Style.BackgroundImage = picture;
        RemoveClass(_tintClass);
        _tintClass = $"icon--{key}";
        AddClass(_tintClass);
        return true;
    }
}
