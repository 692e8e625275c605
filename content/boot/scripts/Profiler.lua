-- A sampling profiler: every thousand instructions it counts the running line in "marks", by "file:line".
local Profiler = {}

function Profiler:start()
    local marks = {}
    self.marks, self.compiles = marks, jit.status()
    -- Debug hooks are not called from JIT-compiled code.
    jit.off()
    jit.flush()
    debug.sethook(function()
        local at = debug.getinfo(2, "Sl")
        local line = at.short_src .. ":" .. at.currentline
        marks[line] = (marks[line] or 0) + 1
    end, "", 1000)
end

function Profiler:stop()
    debug.sethook()
    if self.compiles then jit.on() end
end

return Profiler
