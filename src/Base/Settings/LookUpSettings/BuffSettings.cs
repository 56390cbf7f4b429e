namespace Kiv;

using System.Numerics;
using Hexmarch;

// Tables that artists and designers fill: what a key looks like, sounds like or is called. Materials and sounds are
// named by their asset.

public sealed class BuffSettings
{
    public List<BuffItem> buffItems = [];

    public struct BuffItem()
    {
        public string key = "";
        public string type = "";
    }
}
