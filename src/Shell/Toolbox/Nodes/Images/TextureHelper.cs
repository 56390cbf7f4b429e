namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Shows the texture that is registered under the node's key, see <see cref="SystemInput.Add"/>.</summary>
public class TextureHelper : NodeHelper
{
    public RawImage? image;

    protected override void EachFrame()
    {
        if (SystemInput.image.TryGetValue(key, out var texture))
            (image ?? SceneObject.Get<RawImage>())?.Texture = texture;
    }
}
