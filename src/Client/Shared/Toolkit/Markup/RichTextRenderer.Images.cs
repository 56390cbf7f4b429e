/*
 * Builds the element of an img tag and fills its background. MakeImage returns the element at
 * once; a source that starts with "http" is fetched by the Download routine, which sets the
 * picture when the call has ended, and any other name is loaded directly as a sprite. A picture
 * that cannot be had leaves the background null and logs a warning, while an empty source does
 * neither.
 */
namespace project.core.view;

using System.Collections;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using project.core.view.richtext;

// Images come from the web, or from content/sprite.
public sealed partial class RichTextRenderer
{
    private const float DownloadTimeoutSeconds = 30;

    private static Element MakeImage(RichNode node)
    {
        var image = new Element { Class = "rt-img" };
        image.Style.Width = PositiveNumber(node, "w");
        image.Style.Height = PositiveNumber(node, "h");
        LoadImage(image, node.Attr("src"));
        return image;
    }

    private static void LoadImage(Element target, string src)
    {
        if (src == "")
            return;
        if (src.StartsWith("http", StringComparison.Ordinal))
        {
            Stage.Routines.Start(Download(target, src), "markup image");
            return;
        }
        target.Style.BackgroundImage = BuiltIn.Load<Texture>($"Sprite/{src}");
        if (target.Style.BackgroundImage is null)
            PlatformLog.Warning($"[RichText] 找不到本地 Sprite: {src}");
    }

    private static IEnumerator Download(Element target, string address)
    {
        var call = new WebCall(address) { Timeout = DownloadTimeoutSeconds };
        yield return call;
        // Bytes are decoded only after a call without error. Null from either case leads to the
        // one warning below.
        target.Style.BackgroundImage = call.Error == "" ? Picture.Read(call.Bytes) : null;
        if (target.Style.BackgroundImage is null)
        {
            var reason = call.Error == "" ? "not a picture" : call.Error;
            PlatformLog.Warning($"[RichText] 图片下载失败: {address} ({reason})");
        }
    }
}
