/*
 * Checks the Lua reference that ScriptReference generates: that it parses, that the functions it
 * names exist in the running script state, and that chosen passages stand in it.
 */
using System.Text.RegularExpressions;
using ApiReference;

namespace Scripts.Tests;

public sealed class ReferenceTests : ApiTest
{
    /// <summary>
    /// Maps file names to their text. It is written once and shared by all cases, which only read
    /// it.
    /// </summary>
    private static readonly Dictionary<string, string> Files = ScriptReference.Write();

    [Fact]
    public void Every_file_is_valid_Lua_and_every_function_that_it_names_exists()
    {
        foreach (var (name, text) in Files)
        {
            // Handed over as a global, so the text needs no quoting inside the script. loadstring
            // only compiles it; a syntax error comes back as nil and a message, which assert
            // raises.
            State["text"] = text;
            State.DoString($"assert(loadstring(text, '{name}'))", "test");
            // Runtime.lua names functions such as Vector3.Angle, and no boot script is run here
            // that would define them.
            if (name == "Runtime.lua")
                continue;
            // "function Stage.SceneObject:AddComponent(" gives "Stage.SceneObject" and
            // "AddComponent", and the script asserts that Stage.SceneObject.AddComponent is not
            // nil. A function without a dot or colon in its name is not matched.
            foreach (Match found in Regex.Matches(text, @"^function ([\w.]+)[.:](\w+)\(", RegexOptions.Multiline))
                State.DoString($"assert({found.Groups[1]}.{found.Groups[2]}, '{found.Value}')", "test");
        }
    }

    [Theory]
    [InlineData("Stage.lua", "---@class Stage.Light : Stage.Behaviour\n")]
    [InlineData("Stage.lua", "---@field Main Stage.Camera? (static, read-only)")]
    [InlineData("Stage.lua", "---@return T\nfunction Stage.SceneObject:AddComponent(")]
    [InlineData("Stage.Web.lua", "---@class Stage.Web.WebRequest : System.Object\n")]
    [InlineData("Globals.lua", "---@param brightness? number Default 1.\nfunction FashionInterface:SetFashionColor(")]
    [InlineData("Globals.lua", "--- Returns the bytes of a face text, or a single zero byte")]
    [InlineData("VQ.SDK.lua", "--- The device's own IPv4 address, or \"null\".")] // a text, not nil
    [InlineData("VQ.IO.lua", "---@field this table<string, string?> (read-only)")]
    [InlineData("TarnFramework.UI.lua", "---@param data { use_i18n: boolean, ")] // a structure without a class
    [InlineData("Runtime.lua", "--- Degrees between two directions, 0 to 180.\nfunction Vector3.Angle(a, b) end")]
    [InlineData("Runtime.lua", "---@field Forward Vector3")]
    [InlineData("Runtime.lua", "function Stage.StageObject.Instantiate(")]
    public void It_tells_bases_types_defaults_and_descriptions(string file, string passage) =>
        Assert.Contains(passage, Files[file]);
}
