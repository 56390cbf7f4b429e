namespace Kiv;

using System.Numerics;
using Hexmarch;

public sealed class TipSettings
{
    public List<string> tipItems = [];
}
