local Application, microphone = Stage.Application, Stage.DevicePermission.Microphone
assert(not Application.HasPermission(microphone))
local answer = Application.RequestPermission(microphone)
assert(not answer.IsDone)
Frames(1)
assert(answer.IsDone and Application.HasPermission(microphone) and not Application.HasPermission(Stage.DevicePermission.Camera))

local traces, lines = {}, 3 -- the number of Stage.LogKind.Log
Application.LogReceived = Application.LogReceived + function(text, trace) traces[#traces + 1] = trace end
for _, kind in ipairs { "None", "Script", "Full" } do
    Application.SetLogTrace(lines, Stage.LogTrace[kind])
    assert(Application.GetLogTrace(lines) == Stage.LogTrace[kind])
    Stage.DebugLog.Info(kind)
end
assert(traces[1] == "" and not traces[2]:find("   at ") and traces[3]:find("   at "))

Application.BackgroundLoadingPriority = Stage.LoadingPriority.High
assert(Application.BackgroundLoadingPriority == Stage.LoadingPriority.High)
assert(Application.CompanyName == "")

-- Scripts that are shared with other builds use them as keys.
local Kind, names = Stage.PlatformKind, {}
for _, name in ipairs { "Android", "IOS", "Windows", "MacOS", "Linux" } do names[Kind[name]] = name end
assert(names[Application.Platform] == "Android")
