using Google.Protobuf.Reflection;
using LuaRuntime;
using ProtoBuf;

namespace Stage.Tests;

/// <summary>The native modules that scripts require.</summary>
public sealed class ScriptModuleTests : IDisposable
{
    private const string Schema = """
        syntax = "proto3";
        package town;
        enum Mood { CALM = 0; ANGRY = 2; }
        message Item { int32 id = 1; string name = 2; }
        message Hero {
            sint32 luck = 1; int64 gold = 2; uint64 id = 3; float speed = 4; double weight = 5; bool isAlive = 6; bytes face = 7;
            Mood mood = 8; Item hat = 9; repeated Item bag = 10; repeated int32 scores = 11; map<string, int32> skills = 12;
            fixed32 seed = 13; oneof home { string street = 14; int32 house = 15; } Hero friend = 16;
            map<uint64, int32> debts = 17; map<int64, int32> loans = 18; map<int32, Item> worn = 19; uint32 age = 20;
        }
        """;

    private const string OlderSchema = """
        syntax = "proto2";
        message Old {
            optional bytes mark = 1 [default = "\0\377\n"]; optional uint64 most = 2 [default = 18446744073709551615];
            optional int64 least = 3 [default = -9007199254740993];
        }
        """;

    [ProtoContract]
    public sealed class Item
    {
        [ProtoMember(1)]
        public int Id;

        [ProtoMember(2)]
        public string Name = "";
    }

    [ProtoContract]
    public sealed class Hero
    {
        [ProtoMember(1, DataFormat = DataFormat.ZigZag)]
        public int Luck;

        [ProtoMember(2)]
        public long Gold;

        [ProtoMember(3)]
        public ulong Id;

        [ProtoMember(4)]
        public float Speed;

        [ProtoMember(5)]
        public double Weight;

        [ProtoMember(6)]
        public bool IsAlive;

        [ProtoMember(7)]
        public byte[] Face = [];

        [ProtoMember(8)]
        public int Mood;

        [ProtoMember(9)]
        public Item? Hat;

        [ProtoMember(10)]
        public List<Item> Bag = [];

        [ProtoMember(11, IsPacked = true)]
        public List<int> Scores = [];

        [ProtoMember(12)]
        public Dictionary<string, int> Skills = [];

        [ProtoMember(13, DataFormat = DataFormat.FixedSize)]
        public uint Seed;

        [ProtoMember(15)]
        public int House;
    }

    private readonly LuaState lua = new();

    public void Dispose() => lua.Close();

    private void LoadSchema()
    {
        FileDescriptorSet set = new();
        set.Add("town.proto", source: new StringReader(Schema));
        set.Add("old.proto", source: new StringReader(OlderSchema));
        set.Process();
        Assert.Empty(set.GetErrors());
        MemoryStream compiled = new();
        Serializer.Serialize(compiled, set);
        lua["schema"] = new LuaByteBuffer(compiled.ToArray());
        lua.DoString("pb = require 'pb' pb.load(schema)");
    }

    [Fact]
    public void Messages_are_read_and_written_as_another_program_does()
    {
        LoadSchema();
        Hero hero = new()
        {
            Luck = -7,
            Gold = long.MinValue,
            Id = ulong.MaxValue,
            Speed = 1.5f,
            Weight = -0.1,
            IsAlive = true,
            Face = [0, 255, 0],
            Mood = 2,
            Hat = new() { Id = -1, Name = "Hut" },
            Bag = [new() { Id = 300 }, new() { Name = "ø" }],
            Scores = [1, -2, 70000],
            Skills = { ["run"] = 3 },
            Seed = 4000000000,
            House = 12,
        };
        MemoryStream sent = new();
        Serializer.Serialize(sent, hero);
        lua["bytes"] = new LuaByteBuffer(sent.ToArray());
        lua.DoString(
            """
            hero = pb.decode("town.Hero", bytes)
            assert(hero.luck == -7 and tostring(hero.gold) == "-9223372036854775808" and tostring(hero.id) == "18446744073709551615")
            assert(hero.speed == 1.5 and hero.weight == -0.1 and hero.isAlive and hero.face == "\0\255\0" and hero.mood == "ANGRY")
            assert(hero.hat.id == -1 and hero.hat.name == "Hut" and #hero.bag == 2 and hero.bag[1].name == "" and hero.bag[2].name == "ø")
            assert(#hero.scores == 3 and hero.scores[2] == -2 and hero.skills.run == 3 and hero.seed == 4000000000)
            assert(hero.house == 12 and hero.street == nil and hero.friend == nil)
            """
        );
        Hero back = Serializer.Deserialize<Hero>(
            new MemoryStream(lua.DoString<byte[]>("return pb.encode('town.Hero', hero)"))
        );
        Assert.Equivalent(hero, back, strict: true);
        Assert.Equal("CALM", lua.DoString<string>("return pb.decode('town.Hero', '').mood"));
    }

    [Theory]
    [InlineData(@"pb.decode('Old', '').mark == '\0\255\n'")]
    [InlineData(@"pb.encode('Old', { most = pb.decode('Old', '').most }) == '\16' .. ('\255'):rep(9) .. '\1'")]
    [InlineData("pb.decode('Old', '').least == -9007199254740993LL")]
    [InlineData("again { debts = { ['18446744073709551615'] = 1, [7] = 2 } }.debts['18446744073709551615'] == 1")]
    [InlineData("again(again { loans = { [-9007199254740993LL] = 1 } }).loans['-9007199254740993'] == 1")]
    [InlineData(
        "again { gold = 9223372036854775807LL, id = 2 ^ 63, seed = 2 ^ 32 - 1, luck = -2 ^ 31 }.id == 9223372036854775808ULL"
    )]
    [InlineData("joined({ street = 'Mill' }, { house = 3 }).street == nil")]
    [InlineData("joined({ hat = { id = 4 } }, { hat = { name = 'cap' } }).hat.id == 4")]
    [InlineData("#joined({ friend = { scores = { 1 } } }, { friend = { scores = { 2 } } }).friend.scores == 2")]
    [InlineData(@"pb.decode('town.Hero', '\163\6\8\2\11\12\164\6\16\5').gold == 5")] // An unknown group, with another inside.
    [InlineData(@"pb.decode('town.Hero', '\154\1\2\8\5').worn[5].id == 0")] // A map entry without its value.
    [InlineData(@"pb.decode('town.Hero', '\160\1' .. ('\255'):rep(9) .. '\1').age == 2 ^ 32 - 1")] // An int32 of -1.
    [InlineData(@"pb.decode('town.Hero', '\8' .. ('\255'):rep(9) .. '\1').luck == -2 ^ 31")]
    public void Defaults_wide_keys_and_repeated_fields_follow_the_format(string condition)
    {
        LoadSchema();
        lua.DoString(
            """
            function again(hero) return pb.decode('town.Hero', pb.encode('town.Hero', hero)) end
            function joined(a, b) return pb.decode('town.Hero', pb.encode('town.Hero', a) .. pb.encode('town.Hero', b)) end
            """
        );
        Assert.True(lua.DoString<bool>("return " + condition));
    }

    [Fact]
    public void Require_takes_no_file_from_the_working_folder_or_the_machine()
    {
        string before = Environment.CurrentDirectory;
        Environment.CurrentDirectory = Directory.CreateTempSubdirectory("require-").FullName;
        try
        {
            File.WriteAllText("lpeg.lua", "error 'from the working folder'");
            File.WriteAllText("cjson.so", "no library");
            Assert.True(lua.DoString<bool>("return require('lpeg').P ~= nil and require('cjson').encode ~= nil"));
            // Debian's socket package installs these two beside the module that the game may use.
            Assert.False(lua.DoString<bool>("return pcall(require, 'ltn12') or pcall(require, 'mime.core')"));
        }
        finally
        {
            string folder = Environment.CurrentDirectory;
            Environment.CurrentDirectory = before;
            Directory.Delete(folder, true);
        }
    }

    [Theory]
    [InlineData("pb.encode('town.Item', { id = 2 ^ 31 })", "pb: 2147483648 is out of range for 'id'")]
    [InlineData("pb.encode('town.Hero', { seed = -1 })", "pb: -1 is out of range for 'seed'")]
    [InlineData("pb.encode('town.Hero', { gold = 0 / 0 })", "pb: nan is out of range for 'gold'")]
    [InlineData("pb.encode('town.Hero', { id = -1LL })", "pb: -1 is out of range for 'id'")]
    [InlineData(
        "pb.encode('town.Hero', { street = '', house = 1 })",
        "pb: 'street' and 'house' are members of one oneof"
    )]
    [InlineData(@"pb.decode('town.Hero', '\163\6\12')", "pb: a group ends that was not begun")]
    [InlineData(@"pb.decode('town.Hero', '\0\0')", "pb: a field has the number 0")]
    [InlineData("pb.encode('town.Hero', { scores = 5 })", "pb: 'scores' needs a table")]
    [InlineData("pb.decode('town.Nobody', '')", "pb: no message 'town.Nobody' was loaded")]
    [InlineData(@"pb.decode('town.Hero', '\18\200')", "pb: the data ends in the midst of a field")]
    [InlineData(@"pb.decode('town.Hero', '\58\255\255\255\255\15')", "pb: the data ends in the midst of a field")]
    [InlineData(@"pb.decode('town.Hero', '\9aaaaaaaa')", "pb: 'luck' has another type")]
    [InlineData("pb.encode('town.Hero', { mood = 'SAD' })", "pb: 'mood' has no value 'SAD'")]
    [InlineData("pb.encode('town.Hero', { gold = '12' })", "pb: 'gold' takes no string")]
    [InlineData("local h = {} h.friend = h pb.encode('town.Hero', h)", "pb: messages lie too deep in each other")]
    public void Bad_data_is_a_script_error(string chunk, string message)
    {
        LoadSchema();
        Assert.Equal(message, Assert.Throws<LuaException>(() => lua.DoString(chunk)).Message);
    }

    [Fact]
    public void Every_native_module_opens()
    {
        foreach (string module in new[] { "pb", "lpeg", "bit", "socket.core", "cjson", "cjson.safe" })
            lua.OpenNative(module);
        Assert.Equal("""{"a":[1,true]}""", lua.DoString<string>("return require('cjson').encode({ a = { 1, true } })"));
        Assert.True(
            lua.DoString<bool>(
                "return package.preload['socket.core']().tcp ~= nil and require('lpeg').P('a'):match('ab') == 2 and require('cjson.safe').decode('{') == nil"
            )
        );
        Assert.Throws<LuaException>(() => lua.OpenNative("no.such"));
    }
}
