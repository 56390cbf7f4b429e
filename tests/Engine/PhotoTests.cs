/*
 * Runs pictures through files and back and checks what Photo, Picture, PictureFile and
 * AlphaRecovery make of them. Stripes, with columns one pixel wide, shows a loss of sharpness at
 * once. Altered copies of its file, cut short or with chunks added, show how reading copes with
 * them.
 */
namespace Hexmarch.Tests;

using System.Text;
using Hexmarch.Engine;
using Hexmarch.Engine.Painting;

public sealed class PhotoTests
{
    private const int Size = 64;

    [Theory]
    [InlineData("png")]
    [InlineData("jpg")]
    public void APhotoThatWasPaintedSmallIsSharpWhenPaintedLarge(string format)
    {
        var stripes = Stripes();
        var photo = Photo.Read(format == "png" ? stripes.ToPng() : stripes.ToJpg(quality: 100))!;

        // One pixel here covers 4 by 4 of the file, half black and half white, hence about 0.5.
        // The large picture must then come from the file's pixels, as these have lost the stripes.
        var small = photo.ToPicture(Size / 4, Size / 4);
        Assert.InRange(small[8, 8].R, 0.4f, 0.6f);

        var large = photo.ToPicture(Size, Size);
        Assert.InRange(large[30, 30].R, 0, 0.05f);
        Assert.InRange(large[31, 30].R, 0.95f, 1);
    }

    [Fact]
    public void WhatIsTransparentOrMissingFromTheFileLetsThePointerThrough()
    {
        var picture = Stripes();
        picture.Pixels.AsSpan(0, picture.Pixels.Length / 2).Clear();
        var file = picture.ToPng();

        // Y counts from the bottom: 0.9 falls into the first rows, which were cleared. In the cut
        // file the bottom rows are missing and count as transparent.
        Assert.Equal(0, Photo.Read(file)!.AlphaAt(new(0.5f, 0.9f)));
        Assert.Equal(1, Photo.Read(file)!.AlphaAt(new(0.5f, 0.1f)));
        Assert.Equal(0, Photo.Read(file[..^40])!.AlphaAt(new(0.5f, 0)));
        Assert.Null(Photo.Read("no picture"u8.ToArray()));
    }

    [Fact]
    public void WhatIsDrawnOverWhiteAndOverBlackTellsItsTransparency()
    {
        Picture white = new(4, 1, [90, 60, 30, 255, 255, 255, 255, 255, 255, 127, 127, 255, 9, 9, 9, 255]);
        Picture black = new(4, 1, [90, 60, 30, 255, 0, 0, 0, 255, 128, 0, 0, 255, 10, 10, 10, 255]);
        // Alpha is 255 less the gap between the two: 255 - (255 - 128) = 128 for the third pixel.
        // The last is darker over white, and must come out opaque rather than overflow.
        var found = AlphaRecovery.ExtractAlpha(white, black);
        byte[] half = [255, 0, 0, 128];
        Assert.Equal([90, 60, 30, 255, 0, 0, 0, 0, .. half, 10, 10, 10, 255], found.Pixels);
    }

    /// <summary>This one has 9 KB, and would take 36 MB.</summary>
    [Fact]
    public void AHugePictureOfAStrangerIsNotUnpacked() => Assert.Null(Picture.Read(new Picture(3000, 3000).ToPng()));

    /// <summary>The decoder would unpack and keep texts and colour profiles, however large, and an icon's pictures one by one.</summary>
    [Fact]
    public void OnlyThePixelsOfAStrangersPictureReachTheDecoder()
    {
        // A PNG has 8 bytes of signature and 25 of header chunk before other chunks may follow.
        const int AfterHeader = 33;
        var file = Stripes().ToPng();
        var extras = new[] { "zTXt", "iTXt", "iCCP" }.SelectMany(PngChunk);
        byte[] crowded = [.. file[..AfterHeader], .. extras, .. file[AfterHeader..]];

        Assert.Equal(PictureFile.Plain(file), PictureFile.Plain(crowded));
        Assert.Equal(Stripes().Pixels, Picture.Read(crowded)!.Pixels);
        Assert.Null(PictureFile.Plain([0, 0, 1, 0, .. file]));
    }

    /// <summary>Three letters of content, and no checksum.</summary>
    private static byte[] PngChunk(string name) => [0, 0, 0, 3, .. Encoding.ASCII.GetBytes(name), 1, 2, 3, 0, 0, 0, 0];

    /// <summary>Black and white columns of one pixel.</summary>
    private static Picture Stripes()
    {
        var picture = new Picture(Size, Size);
        for (var pixel = 0; pixel < Size * Size; pixel++)
        {
            // This makes columns because Size is even: each row begins with black again.
            var grey = (byte)(pixel % 2 * 255);
            new byte[] { grey, grey, grey, 255 }.CopyTo(picture.Pixels, pixel * 4);
        }
        return picture;
    }
}
