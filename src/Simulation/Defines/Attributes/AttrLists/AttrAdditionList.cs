/*
 * Turns a raw table column into AttrAddition entries, one per element, in AttrEvent.
 */
namespace Core.Defines;

public sealed class AttrAdditionList(object? data) : AttrList<AttrAddition>(data, row => new(row));
