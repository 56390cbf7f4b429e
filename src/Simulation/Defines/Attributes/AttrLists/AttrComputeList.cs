/*
 * Builds a list column's AttrCompute entries by passing each raw element to their constructor.
 */
namespace Core.Defines;

public sealed class AttrComputeList(object? data) : AttrList<AttrCompute>(data, row => new(row));
