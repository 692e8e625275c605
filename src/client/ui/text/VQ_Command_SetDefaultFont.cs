using VQ.UI;
using VQEngine.Engine.Event.System;

namespace VQEngine.Engine.Event.Command;

/// <summary>
/// Sets the fonts to show in place of those that templates were made with. The body is a <see cref="DefaultFont"/> as
/// JSON.
/// </summary>
public class VQ_Command_SetDefaultFont : IEvent
{
    public class DefaultFont
    {
        public string PrefabFontA = "";
        public string PrefabFontB = "";
        public string DefaultFontA = "";
        public string DefaultFontB = "";
        public int RelativeFontSizeA;
        public int RelativeFontSizeB;
    }

    public virtual void OnAddEvent() { }

    public virtual void OnHandle(IMessage msg)
    {
        if (MessageBody.Read<DefaultFont>(msg) is not { } fonts)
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
            if (!text.OnChangeFont(fonts.PrefabFontA, fonts.DefaultFontA))
                text.OnChangeFont(fonts.PrefabFontB, fonts.DefaultFontB);
        DebugLog.Info($"设置默认字体,使用时间{Time.SinceStart - begin}");
    }

    public virtual void OnRemove() { }
}
