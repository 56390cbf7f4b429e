/*
 * Lists sound names by SoundType; an unset key means None.
 */
namespace Kiv;

public sealed class SoundSettings
{
    public List<SoundItem> SoundItems = [];

    public struct SoundItem()
    {
        public SoundType key;
        public string value = "";
    }
}
