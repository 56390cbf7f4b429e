/*
 * Lists replacements by key; ReplaceTools seeks sprites under "type|id".
 */
namespace Kiv;

public sealed class ReplaceSettings
{
    public List<ReplaceItem> replaceItems = [];

    public struct ReplaceItem()
    {
        public string key = "";
        public string value = "";
    }
}
