/*
 * Drives a particle system from Lua through simulating, emitting, editing a particle and clearing,
 * and compares one line of results.
 */
using Stage;

namespace Scripts.Tests;

public sealed class ParticleScriptTests : ApiTest
{
    [Fact]
    public void Scripts_change_modules_and_live_particles()
    {
        State["effect"] = new SceneObject("Effect", typeof(ParticleSystem));
        // Count and playing are read before SetParticles and Stop change them. Of the 15
        // particles, Emit adds 10 and Simulate(0.55) leaves 5. The list from GetParticles starts
        // at 0, and the lifetime of 3 is read back from a new list. Clearing leaves nothing alive.
        Assert.Equal(
            "15 true 0.5 3 false",
            State.DoString<string>(
                """
                local system = effect:GetComponent(typeof(Stage.ParticleSystem))
                system.Main.Size = Stage.ParticleAmount.New(0.5, 1)
                system:Simulate(0.55)
                system:Play()
                system:Emit(10)
                local count, playing = system.ParticleCount, system.IsPlaying
                local particle = system:GetParticles()[0]
                particle.RemainingLifetime = 3
                system:SetParticles({ particle })
                local left = system:GetParticles()[0].RemainingLifetime
                system:Stop(true, Stage.ParticleStop.StopEmittingAndClear)
                return string.format("%d %s %g %g %s", count, playing, system.Main.Size.Min, left, system:IsAlive())
                """
            )
        );
    }
}
