-- What a game's scripts do to get statistics: two timed behaviours, a tracked object and a file of events.
local Statistics = {}

local FILE = AppFrame.Util.DataPath .. "gameStat.log"

local function spinner(name, work)
    local behaviour = {}
    function behaviour:Update()
        for i = 1, work do self.noise = math.sin(i) end
        self.transform:Rotate(Vector3(0, 40 * Stage.Time.Delta, 0))
    end
    Stage.SceneObject.Find(name):AddComponent(VQ.Lua.VQ_ObjectLuaBehaviour):Attach(behaviour)
end

local function switch(on)
    StatSettings.EnableOLBStats, StatSettings.EnableBasicStats = on, on
end

local tracked

function Statistics.Start()
    switch(true)
    os.remove(FILE)
    GenericStats.FileName = FILE
    spinner("Cheap", 10)
    spinner("Costly", 100000)
    tracked = Stage.SceneObject.Find("Tracked")
    ObjectTracker.Track(tracked).OnEvent = function(event, tracker)
        print(event .. " of " .. tracker.DebugName)
        GenericStats.Stat("workshop", event, tracked)
    end
end

function Statistics.Stop()
    switch(false)
    OLBStats.ResetOLBStats()
end

-- The report has an entry for every frame, which is left out here.
function Statistics.PrintTimes() print((OLBStats.DumpOLBStats():match "(.-)\n\n":gsub("]][^\n]*", "]]"))) end

function Statistics.ToggleTracked() tracked:SetActive(not tracked.ActiveSelf) end

function Statistics.PrintEvents()
    GenericStats.Stat("workshop", "print", Stage.Time.FrameCount)
    print(AppFrame.Util.GetFileText(FILE))
end

return Statistics
