namespace Core.Defines;

using Hexmarch;

public sealed class AttrAdditionList(object? data) : AttrList<AttrAddition>(data, row => new(row));
