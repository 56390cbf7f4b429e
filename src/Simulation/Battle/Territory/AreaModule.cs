namespace Core;

/// <summary>The territories of a map and who owns them. Not built yet.</summary>
public sealed class AreaModule : ModuleBase
{
    public override string Key => "Area";
    public override int Priority => 10;
}
