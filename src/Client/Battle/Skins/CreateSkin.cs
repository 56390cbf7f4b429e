namespace Kiv;

using Game;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Colours a thing in the map editor by the side or the team that it has been given.</summary>
public class CreateSkin : Component
{
    /// <summary>"Build" colours the meshes by the side, "Team" the <see cref="colorParticles"/> by the team.</summary>
    public string type = "Build";

    /// <summary>The group of materials or colours in the settings.</summary>
    public string category = "Build";
    public List<Particles> particles = [],
        colorParticles = [];

    private List<MeshRenderer>? _renderers;

    public List<MeshRenderer> renderers => _renderers ??= SceneObject.FindAll<MeshRenderer>();

    public void SetIdentity(int number) => SetIdentity((Identity)Global.GetIdentity(number));

    public void SetGroup(int number) => SetGroup((Group)Global.GetGroup(number));

    public void SetIdentity(Identity identity)
    {
        if (type == "Build")
            SetMaterial(MaterialTools.Get(category, identity.ToString()));
    }

    public void SetGroup(Group group)
    {
        if (type != "Team")
            return;
        if (group == Group.None)
        {
            Close();
            return;
        }
        Open();
        SetColor(ColorTools.Get(category, group.ToString()));
    }

    public void Open() => particles.ForEach(emitter => emitter.Play());

    public void Close() => particles.ForEach(emitter => emitter.Stop());

    public void SetColor(Colour colour) => colorParticles.ForEach(emitter => emitter.StartColour = colour);

    /// <summary>Collects the meshes anew, after the model has been exchanged.</summary>
    public void GetRenderer() => _renderers = null;

    public void SetMaterial(params Material?[] materials) => renderers.SetMaterials(materials);

    public void SetMaterialFloat(string name, float value) => renderers.SetNumber(name, value);

    public void SetAlpha(float a) => renderers.SetAlpha(a, BlendMode.Fade);

    public void CloseShadow() => renderers.SetShadow(false);

    public void OpenShadow() => renderers.SetShadow(true);
}
