namespace Kiv;

using Hexmarch.Engine;

/// <summary>Shows the icon that its value names: "Icons/Unit/archer" for the type "Unit" and the value "archer".</summary>
public class ImageHelper : PictureHelper
{
    private (string Name, string Folder)? _shown;

    /// <summary>The icon group; empty when the value brings it along.</summary>
    public string type = "";

    /// <summary>The value is the key of a text, which is the icon's name.</summary>
    public bool local;
    public bool online;

    /// <summary>A key of the device's store whose value is a further folder.</summary>
    public string category = "";

    /// <summary>Without an icon the image is emptied: a reused row must not show another element's.</summary>
    public bool clears;

    public string path { get; private set; } = "";

    /// <summary>There is no icon at the path.</summary>
    public bool IsMissing { get; private set; }

    public override void BindData(string value)
    {
        if (string.IsNullOrEmpty(value))
        {
            if (clears)
                Clear();
            return;
        }
        var wanted = (
            Name: NameOf(value),
            Folder: category == "" ? "" : CacheTools.GetVal(category, "", player: false)
        );
        if (_shown == wanted)
            return;
        _shown = wanted;
        path = string.Join('/', new[] { "Icons", type, wanted.Folder, wanted.Name }.Where(step => step != ""));
        Refresh();
        SceneObject.Active = true;
    }

    public void Refresh()
    {
        if (debug)
            Trace("{0} {1}", path);
        var icon = Resource.LoadAsset<Texture>(path);
        IsMissing = icon is null;
        if (icon is not null || clears)
            ShowPicture(icon);
    }

    private string NameOf(string value)
    {
        if (online)
            return Localization.Instance.GetOnlineValue(value);
        return local ? Localization.Instance.GetLocalValue(value) : value;
    }

    private void Clear()
    {
        _shown = null;
        path = "";
        IsMissing = false;
        ShowPicture(null);
    }
}
