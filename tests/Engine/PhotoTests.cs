namespace Hexmarch.Tests;

using Hexmarch.Engine;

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

        Assert.Equal(0, Photo.Read(file)!.AlphaAt(new(0.5f, 0.9f)));
        Assert.Equal(1, Photo.Read(file)!.AlphaAt(new(0.5f, 0.1f)));
        Assert.Equal(0, Photo.Read(file[..^40])!.AlphaAt(new(0.5f, 0)));
        Assert.Null(Photo.Read("no picture"u8.ToArray()));
    }

    /// <summary>This one has 9 KB, and would take 36 MB.</summary>
    [Fact]
    public void AHugePictureOfAStrangerIsNotUnpacked() => Assert.Null(Picture.Read(new Picture(3000, 3000).ToPng()));

    /// <summary>Black and white columns of one pixel.</summary>
    private static Picture Stripes()
    {
        var picture = new Picture(Size, Size);
        for (var pixel = 0; pixel < Size * Size; pixel++)
        {
            var grey = (byte)(pixel % 2 * 255);
            new byte[] { grey, grey, grey, 255 }.CopyTo(picture.Pixels, pixel * 4);
        }
        return picture;
    }
}
