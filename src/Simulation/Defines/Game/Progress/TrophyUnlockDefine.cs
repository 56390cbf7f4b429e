namespace Game.Defines;

using global::Core.Defines;

/// <summary>A feature that unlocks at a trophy count.</summary>
[KeyColumn(2, Optional = true)]
public sealed class TrophyUnlockDefine : DefineBase
{
    [Column(1, Optional = true)]
    public string Kind { get; set; } = "";

    [Column(3, Optional = true)]
    public int Trophy { get; set; }
}
