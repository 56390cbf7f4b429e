namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>Weather or another effect that belongs to its scene and stays in it.</summary>
public class EnvironmentEffect : Component, SwitchEffect
{
    public Particles? particle;
    public SoundSource? audio;

    public Entity GetEntity() => Entity.Null;

    public void Open()
    {
        particle?.Play();
        audio?.Play();
    }

    public void Open(SceneObject origin) => Open();

    public void Close() => particle?.Stop();
}
