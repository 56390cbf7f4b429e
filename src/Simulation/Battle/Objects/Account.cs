namespace Core.Basics;

using System.Globalization;
using global::Core.Defines;
using Hexmarch;

/// <summary>A player side. Every owned object on the map refers to one.</summary>
public class Account : MapObject
{
    public Account(IAttrProvider? provider = null) => AbilityProp = new(this, provider);

    public OpenProp OpenProp { get; set; } = new();
    public AbilityProp AbilityProp { get; set; }

    public List<string> Units { get; } = [];
    public List<Vector2Int> Builds { get; } = [];
    public List<Vector2Int> Nodes { get; } = [];
    public List<Vector2Int> Items { get; } = [];
    public string Name { get; set; } = "";

    /// <summary>Of a team's shared side: the player whose colours it has; 0 if the team has no players.</summary>
    public int Leader { get; set; }

    public override byte GetDataType() => DefineType.AccountByte;

    public override object GetId() => OpenProp.Id;

    public override string GetKey() => OpenProp.Id.ToString(CultureInfo.InvariantCulture);

    public override int GetAccountId() => OpenProp.Id;

    /// <summary>A side has no position.</summary>
    public override object? GetField(string key) => key == DefineType.Position ? null : base.GetField(key);

    public override bool IsSelf(IdentityData? d) => d is not null && OpenProp.Id == d.GetAccountId();

    public virtual void UpdateEffect(UpdateResult? r) =>
        AbilityProp.ApplyEffect(AbilityProp.GenerateEffect(this), this, false);
}
