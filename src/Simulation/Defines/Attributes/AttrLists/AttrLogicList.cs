namespace Core.Defines;

using Hexmarch;

public sealed class AttrLogicList(object? data) : AttrList<AttrLogic>(data, row => new(row));
