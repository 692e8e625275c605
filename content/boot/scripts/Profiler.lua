-- Finds where scripts spend their time: every thousand instructions the line that runs gets a mark in "marks", by "file:line".
local Profiler = {}

function Profiler:start()
    local marks = {}
    self.marks, self.compiles = marks, jit.status()
    -- Compiled code passes no hook.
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
