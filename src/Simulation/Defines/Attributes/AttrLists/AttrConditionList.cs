namespace Core.Defines;

using Hexmarch;

public sealed class AttrConditionList(object? data) : AttrList<AttrCondition>(data, row => new(row));
