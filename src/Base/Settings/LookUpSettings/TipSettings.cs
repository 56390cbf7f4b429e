/*
 * Lists the tips that TipTools steps through in list order.
 */
namespace Kiv;

public sealed class TipSettings
{
    public List<string> tipItems = [];
}
