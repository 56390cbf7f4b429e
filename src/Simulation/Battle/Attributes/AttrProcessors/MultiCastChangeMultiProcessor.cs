namespace Core;

using global::Core.Defines;

public class MultiCastChangeMultiProcessor : MultiCastChangeProcessor;
