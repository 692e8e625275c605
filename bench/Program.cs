/*
 * Chooses a measurement from the command line. A known word, or "paths" with a folder, starts one
 * of the hand-written runs; anything else, no arguments included, goes unchanged to
 * BenchmarkDotNet's switcher.
 */
using BenchmarkDotNet.Running;

namespace Bench;

/// <summary>dotnet run -c Release --project bench -- --filter '*Copy*' runs some; without a filter it asks.</summary>
internal static class Program
{
    private static void Main(string[] args)
    {
        // A list pattern matches the whole array, so "update" with a second argument, or "paths"
        // without its folder, falls through to the switcher.
        if (args is ["update"])
            UpdateAgainstTools.Run();
        else if (args is ["paths", var folder])
            MapPaths.Run(folder);
        else if (args is ["effects"])
            EffectCosts.Run();
        else if (args is ["actions"])
            ActionCosts.Run();
        else if (args is ["characters"])
            CharacterCrowd.Run();
        else if (args is ["streaming"])
            ChunkBorders.Run();
        else if (args is ["large-scene"])
            LargeScene.Run();
        else if (args is ["first-session"])
            FirstSession.Run();
        else if (args is ["start"])
            StartToTown.Run();
        else
            BenchmarkSwitcher.FromAssembly(typeof(Program).Assembly).Run(args);
    }
}
