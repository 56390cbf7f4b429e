namespace Kiv;

using Hexmarch;

/// <summary>A page component that outlives scenes.</summary>
public interface GlobalNodeComponent : NodeComponent
{
    /// <summary>Whether <see cref="NodeComponent.OnInit"/> has run.</summary>
    bool IsInitialized { get; }

    /// <summary>Hands over the page of the scene that is being set up.</summary>
    void OnPage(BasePage page);

    Json GetState();
}
