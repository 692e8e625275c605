namespace ScriptApi;
