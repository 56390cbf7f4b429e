namespace Game.Defines;

using global::Core.Defines;

/// <summary>An inventory item of the menus. Matches do not use it.</summary>
public sealed class Prop : DefineBase
{
    [Column(1)]
    public string Name { get; set; } = "";

    [Column(2)]
    public string Desc { get; set; } = "";

    [Column(3)]
    public string Icon { get; set; } = "";

    [Column(4)]
    public int Quality { get; set; }

    /// <summary>The price for both buying and selling.</summary>
    [Column(12)]
    public int Buy { get; set; }
    public int Sell => Buy;

    [Column(13)]
    public string Type { get; set; } = "";

    [Column(14, Optional = true)]
    public bool Show { get; set; }
}
