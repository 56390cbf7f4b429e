namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>Troops that come together.</summary>
public sealed class DefineUnitTemplateGroup : DefineBase
{
    [Column(1)]
    public TemplateSetting[] List { get; set; } = [];
}
