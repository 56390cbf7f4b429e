/*
 * Lists counters, whose value UserCustomTools finds by key, giving -1 for none.
 */
namespace Kiv;

public sealed class UserCustomSettings
{
    public List<Item> customs = [];

    public struct Item()
    {
        public string name = "";
        public string key = "";
        public bool daily;
        public int value;
    }
}
