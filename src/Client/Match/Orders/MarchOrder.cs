namespace Game.Spaces;

using Hexmarch;

/// <summary>An order from the map: buildings send troops to another one. The HUD adds how many.</summary>
/// <param name="IsGroup">given as the order of many buildings, even when only one of them can send</param>
/// <param name="Path">the way that the player has drawn, with both ends; else empty</param>
public sealed record MarchOrder(bool IsGroup, Vector2Int[] From, Vector2Int To, Vector2Int[] Path);
