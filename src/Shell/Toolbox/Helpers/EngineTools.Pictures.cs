namespace Kiv;

using Hexmarch.Engine;

/// <summary>Pictures that overlays paint over the map.</summary>
public static partial class EngineTools
{
    /// <summary>Keeps a picture of this size, or makes one.</summary>
    public static void SetupTexture2D(int x, int y, ref Picture? tex)
    {
        if (tex?.Width != x || tex.Height != y)
            tex = new(x, y);
    }

    public static void SetupRenderTexture(int x, int y, ref CameraPicture? rTex)
    {
        rTex ??= new(x, y);
        if (rTex.Width != x || rTex.Height != y)
            rTex.Resize(x, y);
    }

    /// <summary>
    /// Columns of cells as a white picture whose alpha is the cells' value, each cell so many pixels wide. As on the
    /// map, the first row of cells lies at the bottom.
    /// </summary>
    public static void DataToTexture(int x, int y, byte[][] data, ref Picture? tex, int size)
    {
        SetupTexture2D(x * size, y * size, ref tex);
        var pixels = tex!.Pixels;
        pixels.AsSpan().Fill(255);
        for (var row = 0; row < tex.Height; row++)
        {
            for (var column = 0; column < tex.Width; column++)
                pixels[((tex.Height - 1 - row) * tex.Width + column) * 4 + 3] = data[column / size][row / size];
        }

        tex.Changed();
    }

    /// <summary>What a camera or another texture shows at present, as pixels.</summary>
    public static Picture RenderTextureToTexture2D(Texture texture) => texture.ToPicture(texture.Width, texture.Height);

    public static void ToTexture2D(Texture rTex, ref Picture? tex)
    {
        SetupTexture2D(rTex.Width, rTex.Height, ref tex);
        tex!.Set(rTex.Width, rTex.Height, RenderTextureToTexture2D(rTex).Pixels);
    }

    public static void ToRenderTexture(Texture tex, ref CameraPicture? rTex)
    {
        SetupRenderTexture(tex.Width, tex.Height, ref rTex);
        rTex!.Copy(tex);
    }
}
