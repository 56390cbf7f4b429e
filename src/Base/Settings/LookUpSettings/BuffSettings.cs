/*
 * Lists the key and type pairs from which BuffTools builds its table.
 */
namespace Kiv;

public sealed class BuffSettings
{
    public List<BuffItem> buffItems = [];

    public struct BuffItem()
    {
        public string key = "";
        public string type = "";
    }
}
