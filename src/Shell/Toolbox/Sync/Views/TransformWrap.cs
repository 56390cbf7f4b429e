namespace Kiv.Halvex.Scripts;

using System.Numerics;
using Hexmarch.Engine.Entities;
using Kiv.Halvex.Logic;

/// <summary>Sets up the synchronisation of an entity's transform.</summary>
public static class TransformWrap
{
    /// <summary>Call it after the entity's Sync and SyncEntity. Null for an entity that is not synchronised.</summary>
    public static TransformView? Attach(NetworkEsse esse, TransformOptions options)
    {
        if (esse.syncMode == Synchronization.Off)
            return null;
        var sceneObject = esse.syncSceneObject ?? throw new InvalidOperationException($"{esse} has no scene object");
        var view = sceneObject.GetOrAdd<TransformView>();
        view.SetUp(esse, options);
        esse.AttachObservable(view);
        if (esse.LinkedWorld is { } world && !world.Runs<TransformSystem>())
            world.Add(new TransformSystem(world));
        return view;
    }

    public static SyncPositionParam GetPosition(TransformOptions options) =>
        new(
            options.TeleportEnabled,
            options.TeleportIfDistanceGreaterThan,
            options.positionParam,
            options.positionSpeed,
            new(
                options.extrapolatedParam,
                options.extrapolatedPositionSpeed,
                options.IncludingRoundTripTime,
                options.NumberOfStoredPositions,
                options.IfTimeLesserThan
            )
        )
        {
            Acceleration = options.Acceleration,
            Deceleration = options.Deceleration,
        };

    public static SyncRotationParam GetRotation(TransformOptions options) =>
        new(options.rotationParam, options.rotationSpeed);

    public static SyncScaleParam GetScale(TransformOptions options) => new(options.scaleParam, options.scaleSpeed);
}

/// <summary>The transform of an entity of the entity world.</summary>
public sealed class TransformEntity(Entity entity) : CustomTransform
{
    private Placement Placement => SyncService.EntityWorld!.Get<Placement>(entity);

    public Vector3 SyncPosition() => Placement.Position;

    public Quaternion SyncRotation() => Placement.Rotation;

    public Vector3 SyncScale() => new(Placement.Scale);
}
