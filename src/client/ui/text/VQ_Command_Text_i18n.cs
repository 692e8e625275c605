using VQ.Manager;
using VQ.UI;
using VQEngine.Engine.Event.System;
using VQEngine.Logger;

namespace VQEngine.Engine.Event.Command;

/// <summary>
/// Switches the language: shows every localised text again and changes fonts. The body is a
/// <see cref="FontChangeInfo"/> as JSON.
/// </summary>
public class VQ_Command_Text_i18n : IEvent
{
    /// <summary>A is the regular font, B the bold one.</summary>
    public class FontChangeInfo
    {
        public string SrcFontA = "";
        public string SrcFontB = "";
        public string DestFontA = "";
        public string DestFontB = "";
        public int RelativeFontSizeA;
        public int RelativeFontSizeB;
    }

    public virtual void OnAddEvent() { }

    public virtual void OnHandle(IMessage msg)
    {
        VQ_i18nCacheManager.GetInstance().Reset();
        if (MessageBody.Read<FontChangeInfo>(msg) is not { } fonts)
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
            if (text == null)
                continue; // a listener of an earlier text may have destroyed it
            DebugLog.Guard(text.OnChangeText);
            if (!text.OnChangeFont(fonts.SrcFontA, fonts.DestFontA))
                text.OnChangeFont(fonts.SrcFontB, fonts.DestFontB);
        }
        DebugLog.Routine($"{RoutineErrors.LanguageSwitched}{Time.SinceStart - begin}");
    }

    public virtual void OnRemove() { }
}
