namespace AppFrame;

/// <summary>Calls script functions by name, for code that must not depend on the script host.</summary>
internal interface IScriptHost
{
    object?[]? CallFunction(string funcName, params object?[] args);
    string CallI18N(string funcName, string tableName, int id);
    string CallI18N_Format(string funcName, string format, params object?[] args);
    void CallI18N_AddListener(string funcName, int hashCode, Action callback);
    void CallI18N_RemoveListener(string funcName, int hashCode);
    void CallI18N_Brocast(string funcName);
    void LuaGC();
}
