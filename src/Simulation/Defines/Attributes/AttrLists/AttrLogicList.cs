/*
 * Builds a list column's AttrLogic entries by passing each raw element to their constructor.
 */
namespace Core.Defines;

public sealed class AttrLogicList(object? data) : AttrList<AttrLogic>(data, row => new(row));
