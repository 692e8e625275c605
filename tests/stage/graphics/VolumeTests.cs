using Stage;
using Stage.Graphics;

namespace Stage.Tests;

public sealed class VolumeTests : HostTest
{
    private sealed class Settings : VolumeComponent
    {
        public readonly ClampedFloatParameter Amount = new(0f, 0f, 1f);
        public readonly BoolParameter IsOn = new(false);
        public readonly IntArrayParameter Order = new(null);
    }

    private static Volume AddVolume(float priority, float weight)
    {
        Volume volume = new SceneObject("Volume").AddComponent<Volume>();
        volume.Priority = priority;
        volume.Weight = weight;
        volume.SharedProfile = new();
        return volume;
    }

    [Fact]
    public void Volumes_blend_what_they_override_by_priority_and_weight_without_limits()
    {
        new SceneObject("Camera").AddComponent<Camera>();
        Settings late = AddVolume(2, 0.25f).SharedProfile!.Add<Settings>();
        Settings early = AddVolume(1, 1).SharedProfile!.Add<Settings>();
        AddVolume(3, 1).SharedProfile!.Add<Settings>().Amount.Value = 0.1f; // not overridden
        early.Amount.Override(2);
        late.Amount.Override(6);
        late.IsOn.Override(true);
        late.Order.Override([1, 2]);
        Settings blended = Host.Graphics.Volumes.Get<Settings>();

        Frames(1);
        Assert.Equal((3f, true), (blended.Amount.Value, blended.IsOn.Value));
        Assert.Same(late.Order.Value, blended.Order.Value);

        late.Active = false;
        early.Amount.Value = 5;
        Frames(1);
        Assert.Equal((1f, false, null), (blended.Amount.Value, blended.IsOn.Value, blended.Order.Value));
    }

    [Fact]
    public void Writing_to_a_volumes_profile_leaves_the_asset_alone_and_what_was_held_goes_with_the_volume()
    {
        Volume volume = AddVolume(0, 1);
        Settings asset = volume.SharedProfile!.Add<Settings>();
        asset.Order.Value = [1, 2];

        Settings own = volume.Profile!.Get<Settings>()!;
        own.Order.OverrideByCopy([3, 4]);

        Assert.Equal([1, 2], asset.Order.Value);
        Assert.False(own.Order.IsOverridden);
        Assert.Same(asset, volume.SharedProfile.Get<Settings>());
        StageObject.DestroyNow(volume.Owner);
        Assert.True(own == null && asset != null);
    }
}
