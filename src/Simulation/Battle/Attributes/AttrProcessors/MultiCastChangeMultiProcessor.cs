/*
 * Behaves as MultiCastChangeProcessor does, with nothing overridden.
 */
namespace Core;

public class MultiCastChangeMultiProcessor : MultiCastChangeProcessor;
