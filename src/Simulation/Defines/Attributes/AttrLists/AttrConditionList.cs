/*
 * Builds a list column's AttrCondition entries by passing each raw element to their constructor.
 */
namespace Core.Defines;

public sealed class AttrConditionList(object? data) : AttrList<AttrCondition>(data, row => new(row));
