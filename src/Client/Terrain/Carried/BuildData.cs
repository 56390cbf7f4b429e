namespace Kiv;

using Hexmarch.Engine;

/// <summary>
/// The catalogue of all models that maps may show. Maps store a model by its place in these lists, so entries are only
/// ever added at the end. No two of a list share their name.
/// </summary>
public class BuildData : Component
{
    /// <summary>Models of blocks, then templates of items.</summary>
    public List<SceneObject> bList = [],
        iList = [];
}
