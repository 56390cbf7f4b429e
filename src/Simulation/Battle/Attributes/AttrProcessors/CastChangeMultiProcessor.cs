/*
 * Adds nothing to MultiCastChangeProcessor, so its changes are recorded unclamped too.
 */
namespace Core;

public class CastChangeMultiProcessor : MultiCastChangeProcessor;
