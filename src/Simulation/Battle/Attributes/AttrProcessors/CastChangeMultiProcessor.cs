namespace Core;

using global::Core.Defines;

public class CastChangeMultiProcessor : MultiCastChangeProcessor;
