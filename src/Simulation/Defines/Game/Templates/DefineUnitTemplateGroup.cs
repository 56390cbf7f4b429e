namespace Game.Defines;

using global::Core.Defines;

/// <summary>A group of troop templates that spawn together.</summary>
public sealed class DefineUnitTemplateGroup : DefineBase
{
    [Column(1)]
    public TemplateSetting[] List { get; set; } = [];
}
