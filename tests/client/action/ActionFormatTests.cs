/*
 * Checks that actions are read and written in the protobuf format as protoc has it, with their
 * defaults, and that damaged bytes end in an ordinary exception. Each test parses bytes through
 * Decode, either those of EveryField or a few written by hand. In the latter a tag byte is the
 * field number times 8 plus the wire type, so 0x12 (18 = 2 * 8 + 2) opens field 2, the commands,
 * and a length follows.
 */
using System.Collections;
using System.Reflection;
using GenPB;
using ProtoBuf;

namespace Client.Tests;

public sealed class ActionFormatTests
{
    /// <summary>
    /// Encoded by protoc. A float holds its tag + 0.5, an integer minus its tag, a text "é" and the field's name, and a
    /// Boolean the opposite of its default. Each list of the command has two elements.
    /// </summary>
    public static byte[] EveryField => File.ReadAllBytes(Repository.File("tests/client/action/EveryField.bytes"));

    private static ActionSkillInfoWraperV1 Decode(byte[] bytes)
    {
        ActionSkillInfoWraperV1 action = new();
        Assert.True(action.FromMemoryStream(new MemoryStream(bytes)));
        return action;
    }

    [Fact]
    public void An_action_from_protoc_with_every_field_is_written_back_unchanged()
    {
        ActionSkillInfoWraperV1 action = Decode(EveryField);
        Assert.Equal(EveryField, action.ToMemoryStream().ToArray());

        ActionCommandInfoWraperV1 command = Assert.Single(action.m_CommandList);
        Assert.Equal((10.5f, "éEffectName", -258), (action.TotalHoldTime, command.EffectName, command.TargetTrapId));
        Assert.Equal((8.5f, 5.5f), (command.PostProcessColor.W, command.EffectBulletLifeTimeInteralRange.MaxValue));
        Assert.Equal([167.5f, 168.5f], command.GetCameraTranslateFov());
    }

    [Fact]
    public void Absent_fields_have_their_defaults_and_defaults_are_not_written()
    {
        const string Defaults =
            "AnimationMaskType=2 AnimationSpeed=1 AttackBehaviourAirSpeed=1 AttackBehaviourBackSpeed=1 AttackConfigId=-1 "
            + "AttackDamageRadio=1 AttackFragmentCount=1 AttackHitEffectDuration=1.6 CommandType=-1 EffectNecessary=True "
            + "HitShakeCameraCount=1 HitShakeCameraDurationTime=0.1 HoldAngleSpeed=-1 IsCheckTerrain=True "
            + "IsHoldCurrentSki=True IsHoldMove=True IsHoldOtherSki=True IsHoldRotate=True PointLightReflPower=5 "
            + "PostProcessRange=-1 RotateAttackID=-1 SoundDistanceMax=20 SoundDistanceMin=1 TargetTrapId=-1 "
            + "TranslateEase=1 TriggerIndex=1 WarningShape=1";
        // This command had all its fields filled, so one that ResetWraper forgets shows in the
        // text below. The bytes 0x12, 0 are a command of length zero, which sets no field.
        ActionCommandInfoWraperV1 reset = Decode(EveryField).GetCommandList(0);
        reset.ResetWraper();
        foreach (ActionCommandInfoWraperV1 command in new[] { Decode([0x12, 0]).m_CommandList[0], reset })
        {
            // Takes what differs from zero, false, empty text or an empty list, so a new field
            // with another default must be added to Defaults. Nested messages are left out by
            // their type name, and [2..] cuts off m_. A null passes both filters and would fail
            // the comparison.
            var set =
                from member in command.GetType().GetMember("m_*")
                let value = (member as FieldInfo)?.GetValue(command) ?? ((PropertyInfo)member).GetValue(command)
                where value is not (0 or 0f or false or "" or IList { Count: 0 })
                where value?.GetType().Name.EndsWith("WraperV1") != true
                select $"{member.Name[2..]}={value}";
            Assert.Equal(Defaults, string.Join(' ', set.Order(StringComparer.Ordinal)));
        }
        MemoryStream written = new();
        Serializer.Serialize(written, new ActionCommandInfoV1());
        Assert.Equal(0, written.Length);
    }

    [Fact]
    public void Unknown_tags_are_skipped_and_a_vector_that_comes_twice_is_merged()
    {
        // Field 6 holds 5, then a command of 18 bytes (0x12) follows. In it field 8 comes twice:
        // first with X = 1, then with Y = 2 and a field 4. Had the second replaced the first, X
        // would be 0.
        byte[] bytes = Convert.FromHexString(
            "3005" + "1212" + "0807" + "42050D0000803F" + "4207" + "1500000040" + "2001"
        );
        ActionV3WraperV1 offset = Decode(bytes).GetCommandList(0).EffectPositionOffset;
        Assert.Equal((1f, 2f, 0f), (offset.X, offset.Y, offset.Z));
    }

    [Theory]
    [InlineData("1D0000")] // a float is cut off
    [InlineData("12051001")] // a command is longer than the file
    [InlineData("120242050D0000803F")] // a vector is longer than its command
    [InlineData("0AFFFFFFFF0741")] // a text of 2 GB
    [InlineData("20FFFFFFFFFFFFFFFFFFFFFF01")] // a number without end
    public void Damaged_data_throws_without_a_large_allocation(string hex)
    {
        // One run beforehand keeps the allocations of first use out of the measurement.
        Decode([]);
        long before = GC.GetAllocatedBytesForCurrentThread();
        Assert.IsNotType<OutOfMemoryException>(Assert.ThrowsAny<Exception>(() => Decode(Convert.FromHexString(hex))));
        // The longest text claims 0x7FFFFFFF bytes, so a buffer sized by that claim would go far
        // beyond these 20 MB.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 20_000_000);
    }

    [Fact]
    public void Lists_tolerate_any_index_and_are_refilled_by_a_message()
    {
        ActionSkillInfoWraperV1 action = Decode(EveryField);
        ActionCommandInfoWraperV1 command = action.GetCommandList(0);
        // The list has two elements, so index 2 is just past its end: the write is dropped and the
        // read gives 0.
        command.SetCameraTranslateFov(2, 1f);
        Assert.Equal((2, 0f), (command.SizeCameraTranslateFov(), command.GetCameraTranslateFov(2)));
        Assert.Equal(-1, action.GetCommandList(-1).CommandType);

        command.FromPB(new() { TranslateOffset = new() });
        Assert.Equal((0, 0f), (command.SizeCameraTranslateFov(), command.TranslateOffset.X));
        Assert.Equal(8.5f, command.PostProcessColor.W); // An absent vector keeps its values.

        action.FromPB(
            new()
            {
                CommandList =
                [
                    .. new[] { 0, 26, 26, 1 }.Select(type => new ActionCommandInfoV1 { CommandType = type }),
                ],
            }
        );
        // Both commands of type 26 go, not just the repeated one.
        action.ToShowCommandList();
        Assert.Equal([0, 1], action.GetCommandList().Select(one => one.CommandType));
    }
}
