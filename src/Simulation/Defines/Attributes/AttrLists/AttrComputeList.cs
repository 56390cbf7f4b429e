namespace Core.Defines;

using Hexmarch;

public sealed class AttrComputeList(object? data) : AttrList<AttrCompute>(data, row => new(row));
