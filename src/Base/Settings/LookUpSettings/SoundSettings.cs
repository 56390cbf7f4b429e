namespace Kiv;

using System.Numerics;
using Hexmarch;

public sealed class SoundSettings
{
    public List<SoundItem> SoundItems = [];

    public struct SoundItem()
    {
        public SoundType key;
        public string value = "";
    }
}
