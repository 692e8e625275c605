-- Script functions that run over several frames:
--     local routine = StartRoutine(function() Wait(2) door:Open() WaitFrames(1) ... end)
--     StopRoutine(routine)
-- They run with the program's own routines, on the component that the runtime was given.
local bridge = LuaRuntime.Routines

-- Runs up to the first wait inside this call.
function StartRoutine(f, ...)
    local arguments, count, thread = { ... }, select("#", ...), coroutine.create(f)
    return bridge.Start(function()
        local ok, wait = coroutine.resume(thread, unpack(arguments, 1, count))
        count = 0
        if not ok then error(debug.traceback(thread, tostring(wait)), 0) end
        return coroutine.status(thread) ~= "dead", wait
    end, f)
end

function StopRoutine(routine) bridge.Stop(routine) end

-- Seconds of game time, or of real time.
function Wait(seconds) coroutine.yield(bridge.Seconds(seconds)) end
function WaitReal(seconds) coroutine.yield(bridge.RealSeconds(seconds)) end
function WaitFrames(count) for _ = 1, count or 1 do coroutine.yield() end end
function WaitForEndOfFrame() coroutine.yield(bridge.EndOfFrame()) end
function WaitForFixedStep() coroutine.yield(bridge.FixedStep()) end
-- Waits for an asynchronous operation, another routine, or an enumerator from the program.
function WaitFor(operation) coroutine.yield(operation) end
