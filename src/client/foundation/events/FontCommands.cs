/*
 * Handles two event messages that change the fonts of UI texts. Each handler reads its settings
 * from the JSON body through Body.Read, passes the new defaults to VQ_UIText's static setters,
 * then walks the VQ_UIText objects in ObjectTable to change those that already exist. The language
 * command also resets the i18n cache and refreshes each text. An unreadable body ends either
 * handler with a log line and leaves the fonts alone.
 */
using System.Text.Json;
using VQ.Manager;
using VQ.UI;
using VQEngine.Engine.Event.System;

namespace VQEngine.Engine.Event.Command;

/// <summary>Switches the language: shows every localised text again and changes fonts. The body is a <see cref="FontChangeInfo"/> as JSON.</summary>
public class VQ_Command_Text_i18n : IEvent
{
    /// <summary>A is the regular font, B the bold one.</summary>
    public class FontChangeInfo
    {
        public string SrcFontA = "", SrcFontB = "", DestFontA = "", DestFontB = "";
        public int RelativeFontSizeA, RelativeFontSizeB;
    }

    public virtual void OnAddEvent() { }

    public virtual void OnHandle(IMessage msg)
    {
        // The reset comes before the body is read, so it happens even if the body turns out
        // unreadable. It must also precede the loop below, whose OnChangeText calls then run
        // against the reset cache.
        VQ_i18nCacheManager.GetInstance().Reset();
        if (Body.Read<FontChangeInfo>(msg) is not { } fonts)
        {
            DebugLog.Info("VQ_Command_Text_i18n Handle Fail, proto Parse failure,proto [FontChangeInfo]");
            return;
        }
        float begin = Time.SinceStart;
        DebugLog.Info($"准备执行语言切换 {begin}");
        DebugLog.Info($"字体 {fonts.SrcFontA} 替换成 {fonts.DestFontA}");
        DebugLog.Info($"字体 {fonts.SrcFontB} 替换成 {fonts.DestFontB}");
        DebugLog.Info($"相对字号A {fonts.RelativeFontSizeA},相对字号B {fonts.RelativeFontSizeB}");
        VQ_UIText.SetDefaultFont(fonts.DestFontA, fonts.DestFontB);
        VQ_UIText.SetDefaultRelativeFontSize(fonts.RelativeFontSizeA, fonts.RelativeFontSizeB);
        foreach (VQ_UIText text in ObjectTable.OfType<VQ_UIText>())
        {
            text.OnChangeText();
            // The B pair is tried only if the A pair returns false. With A replacing X by Y and B
            // replacing Y by Z, running both could take one text from X through Y to Z.
            if (!text.OnChangeFont(fonts.SrcFontA, fonts.DestFontA)) text.OnChangeFont(fonts.SrcFontB, fonts.DestFontB);
        }
        DebugLog.Error($"准备执行语言切换,使用时间{Time.SinceStart - begin}");
    }

    public virtual void OnRemove() { }
}

/// <summary>Sets the fonts to show in place of those that templates were made with. The body is a <see cref="DefaultFont"/> as JSON.</summary>
public class VQ_Command_SetDefaultFont : IEvent
{
    public class DefaultFont
    {
        public string PrefabFontA = "", PrefabFontB = "", DefaultFontA = "", DefaultFontB = "";
        public int RelativeFontSizeA, RelativeFontSizeB;
    }

    public virtual void OnAddEvent() { }

    public virtual void OnHandle(IMessage msg)
    {
        if (Body.Read<DefaultFont>(msg) is not { } fonts)
        {
            DebugLog.Error("VQ_Command_SetDefaultFont Handle Fail, set default font fail");
            return;
        }
        float begin = Time.SinceStart;
        DebugLog.Info($"开始设置默认字体 {begin}");
        DebugLog.Info($"预设字体A {fonts.PrefabFontA} 预设字体B {fonts.PrefabFontB}");
        DebugLog.Info($"指定字体A {fonts.DefaultFontA} 指定字体B {fonts.DefaultFontB}");
        DebugLog.Info($"相对字号A {fonts.RelativeFontSizeA},相对字号B {fonts.RelativeFontSizeB}");
        VQ_UIText.SetPrefabFont(fonts.PrefabFontA, fonts.PrefabFontB);
        VQ_UIText.SetDefaultFont(fonts.DefaultFontA, fonts.DefaultFontB);
        VQ_UIText.SetDefaultRelativeFontSize(fonts.RelativeFontSizeA, fonts.RelativeFontSizeB);
        foreach (VQ_UIText text in ObjectTable.OfType<VQ_UIText>())
            if (!text.OnChangeFont(fonts.PrefabFontA, fonts.DefaultFontA)) text.OnChangeFont(fonts.PrefabFontB, fonts.DefaultFontB);
        DebugLog.Info($"设置默认字体,使用时间{Time.SinceStart - begin}");
    }

    public virtual void OnRemove() { }
}

internal static class Body
{
    /// <summary>
    /// Null stands for a body that is not a string, for JSON that raises JsonException, and for
    /// JSON that reads as null. Other exceptions pass through the handler to the event system,
    /// which logs them.
    /// </summary>
    public static T? Read<T>(IMessage msg) where T : class
    {
        try { return msg.Body is string json ? JsonFields.Read<T>(json) : null; }
        catch (JsonException) { return null; }
    }
}
