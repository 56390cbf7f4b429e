namespace Game.Spaces;

using Kiv;

/// <summary>The world side of a scene without a map: it needs no services.</summary>
public class CenterGameSpace : BaseGameSpace;
