-- One row for each file in scenes/. The menu and the test are both made from this table.
--
--   scene         the file's name without its ending
--   title, about  what the panel says
--   enter, leave  optional functions; "enter" runs in a routine once the scene is loaded, "leave" before the next load
--   actions       the panel's buttons: { label, function }
--   gizmos        true if the test must turn gizmos on
--   tour          what the test does after it has clicked each action: lines of an input file, without their times
--   logs          patterns for the beginnings of lines that must all be logged by then; any other error fails the test
--   mayLog        such patterns for errors that are allowed, but need not come
local Probe, Statistics = require "Workshop/Probe", require "Workshop/Statistics"

return {
    {
        scene = "Statistics",
        title = "Statistics",
        about = "Two script behaviours turn the barrels and the stall, and are timed. A tracker watches the lamp, and its events go to the statistics file.",
        enter = Statistics.Start,
        leave = Statistics.Stop,
        actions = {
            { "Print the behaviours' times", Statistics.PrintTimes },
            { "Hide or show the lamp", Statistics.ToggleTracked },
            { "Print the statistics file", Statistics.PrintEvents },
        },
        logs = { "olb.update", "OnDisable of Tracked" },
    },
    {
        scene = "Performance",
        title = "Memory and frame rate",
        about = "Press the yellow bar for the frame-rate presets and the rendering switches. Screenshots go to ProfilerPhoto in the data folder.",
        enter = VQ.Manager.VQ_ViewManager.Init,
        actions = {
            { "Memory report", function() TestGCProfiler.New():DoMemroyProfiler() end },
            { "Take a screenshot", Probe.Routine("Probes", "PerformanceManager", "TakeScreenshot") },
        },
        tour = { "click Performance#", "click Super", "click Hide PS", "click Show SceneOverDraw" },
        logs = { "PM%-sceneLoaded %-+ scene =Performance,mode =Single", "内存分析: 当前Mesh", "内存分析：Textrue", "内存分析: 所有Object" },
        mayLog = { "PM%-" },
    },
    {
        scene = "Requests",
        title = "Web requests",
        about = "Each way in which the client reaches a web server, tried on the local one. The downloads go to Download_web in the data folder.",
        enter = function()
            local files = Probe.server .. "/0.6.6/Android/files.txt"
            Probe.Activate("Probes/Http", {
                url = files,
                BuildServerUrl = files,
                BugReportServer = Probe.server,
                DomainPort = tonumber(Probe.server:match ":(%d+)$"),
            })
            Probe.Activate("Probes/WebClient", { FirstServer = Probe.server })
            Probe.Activate("Probes/SlowWebClient", { SecondServer = Probe.server })
        end,
        actions = {
            { "Post a bug report", Probe.Message("Probes/Http", "TestBugreport") },
            { "Is the server alive?", Probe.Message("Probes/Http", "TestTimeout") },
            { "GET", Probe.Routine("Probes/Http", "Test_Http", "TestWWW") },
            { "GET with a time limit", Probe.Routine("Probes/Http", "Test_Http", "TestWWW_Time") },
            { "GET on the thread pool", Probe.Message("Probes/Http", "TestRequest") },
            { "Open a TCP connection", Probe.Message("Probes/Http", "TestTcpClient") },
            { "Download all files", Probe.Message("Probes/WebClient", "Reset111") },
            { "Download them slowly", Probe.Routine("Probes/SlowWebClient", "Test_WebClient", "test") },
        },
        logs = { "Thanks for the report", "127.0.0.1", "True", "WWW 测试通过", "HTTP/1.1 200 OK", "The list of files", "UpdateDownload    | " },
        mayLog = { "WS?$", "[%d.]+$" }, -- the waiting, and the clock
    },
    {
        scene = "Downloads",
        title = "Download engine",
        about = "Downloads an update list's files to Download_res in the data folder. The buttons stop, pause, resume, start again and log.",
        enter = function()
            Probe.Activate("Probes/Download", { ListServer = Probe.server, FileServer = Probe.server })
        end,
        -- The engine outlives the scene, and takes no new files until it is reset.
        leave = Probe.Message("S_VQ_HttpDownloadManager", "ResetState"),
        tour = { "click 暂停", "click 继续", "click 停止", "click 重新开始", "click 清空" },
        logs = { "下载完成 44 / 44   1", "test" },
        mayLog = { "[%d.]+$", "%[ 当前下载状态 Stop" }, -- later sizes and progress, and a stop that comes before the end
    },
    {
        scene = "Archives",
        title = "Asset archives",
        about = "Loads a sprite, clones a template (一键测试 Assets) and adds a scene (一键测试 场景) through the archives. The 卸载 buttons release them.",
        actions = { { "Load this scene again", Probe.Message("Probes", "LoadExample", "Archives") } },
        tour = {
            "click Init", "click Load", "click 一键测试 Assets", "click Log", "click 卸载 Assets A", "click 卸载 Assets B", "click GC",
            "click 一键测试 场景", "click Mill", "click 卸载 场景", "click 一键测试 Assets", "click 一键测试 场景", "click Mill",
        },
        logs = { "Main_Scene_ShiShiHP", "一键测试 Assets", "UIServerListView", "场景加载完成" },
    },
    {
        scene = "Shaders",
        title = "Shader warm-up",
        about = "Opens the shader archives straight from the package, compiles a collection of variants, and then loads a scene that needs them.",
        leave = function() Stage.StageObject.Destroy(Probe.Find("LoadDemo")) end,
        actions = { { "Add the collections again", function() Probe.Find("LoadDemo"):GetComponent("LoadDemo"):StartRoutine("LoadShaderVariant", "") end } },
        tour = {
            "click Load Shader 0", "click Warmup Shader Variant 1", "click Actions/Add the collections again", "click Warmup Shader Variant 2",
            "click Missing", "click Not Missing", "click Load Scene", "click Mill",
        },
        logs = { "WWW Load Success:shader", "WWW Load Success:LitVariants", "WWW Load Success:scene_101_xsc_final" },
    },
    {
        scene = "Services",
        title = "Script files and services",
        about = "The buttons encode, decode, compress and decompress the files in Scripts in the data folder. The scene also starts the sound manager and takes an event message.",
        enter = function()
            local folder = AppFrame.Util.DataPath .. "Scripts"
            AppFrame.Util.CreateDirectory(folder)
            local file = assert(io.open(folder .. "/Hello.bytes", "wb"))
            file:write(("print 'Hello'\n"):rep(100))
            file:close()
            Probe.Activate("Probes/ScriptFiles", { ScriptFolder = folder })
        end,
        actions = {
            { "Set the singleton's flag", Probe.Message("Probes", "ResssTrue") },
            { "Clear the singleton's flag", Probe.Message("Probes", "ResssFalse") },
        },
        tour = { "click 加密", "click 解密", "click Gzip 压缩", "click Gzip 解压缩" },
        logs = { "1400 _ %d+$", "%d+ _ 1400$" },
    },
    {
        scene = "Preview",
        title = "Action preview",
        about = "Space plays the action, 0 stops it, and Trigger starts its second half. Arrows move the pair; the mouse turns and zooms. The large buttons load the next or the previous scene. Paths go to Pos in the data folder.",
        leave = function()
            Stage.StageObject.Destroy(Probe.Find("Preview"))
            ActionProcess.PREVIEWMODE = false
        end,
        actions = { { "Export the next path", Probe.Message("Preview", "set_IsExportXYZ", true) } },
        tour = { "key Space", "click Trigger", "click 加载下一个场景", "click Preview/CommCamera", "key Space", "key RightArrow" },
    },
    {
        scene = "Beams",
        title = "Beams and after-images",
        about = "The large buttons start and stop one beam, or one for each pair of a list. Start Move pushes the figure at the back, whose hair and cape swing.",
        actions = {
            { "Break off the after-images", Probe.Message("Runner", "BreakMotionShadow") },
            { "Run with after-images", Probe.Message("Runner", "StartMotionShadow") },
        },
        tour = { "click Start LinkEffectes", "click Start LinkEffect", "click Start Move" },
    },
    {
        scene = "Wardrobe",
        title = "Avatar parts",
        about = "Each button puts on a part, in place of the one of the same type.",
        tour = { "click Play Run", "click Bob", "click Knight's armour" },
    },
    {
        scene = "Assembly",
        title = "Combined meshes, chin",
        about = "Generate Role binds three parts to a new skeleton. The upper half of the slider lengthens the chin of the figure in front.",
        tour = { "click Generate Role", "click Play", "drag 60,0 0.2 150,570" },
    },
    {
        scene = "Walker",
        title = "Walker, follow camera",
        about = "W, A, S and D walk and Space jumps. The right mouse button turns the camera and the wheel zooms. The knight stands at the origin, to be measured.",
        actions = {
            { "Run the failing state hook", function()
                local figure = Probe.Find("Probes/Hooked")
                figure:SetActive(true)
                StartRoutine(function()
                    WaitFrames(2)
                    figure:SetActive(false)
                end)
            end },
        },
        tour = { "key A", "key A", "drag 200,0 0.3 300,200", "key Space" },
        logs = { ".*NotImplementedException" },
    },
    {
        scene = "Flyer",
        title = "Free player, visibility",
        about = "W, A, S, D, Q and E fly the ball. Near the well it starts a particle trigger. Out of view it logs that, and its label hides for good.",
        tour = { "key A", "key A", "key A", "key Q" },
        logs = { "Flyer   显示" },
        mayLog = { "Flyer   隐藏" },
    },
    {
        scene = "Sketches",
        title = "Gizmo sketches",
        about = "Needs ./play's option --set ShowsGizmos=true. Space throws the knight, moves the ranger along the yellow line and resets two balls. A and B slow the game down and back.",
        gizmos = true,
        leave = function() Stage.Time.Scale = 1 end,
        tour = { "click AAAA", "click BBBB", "key Space" },
        logs = { "Set: " },
    },
    {
        scene = "TestView",
        title = "Test view",
        about = "A view written in C#, with a button that shrinks, a toggle, a clock and a list.",
        enter = function()
            require "Logic/Texts" -- the sample's labels report to its "i18n"
            local list = Probe.Find("TestListView"):GetComponent(VQ.UI.VQ_UIListView)
            for item = 1, 8 do list:AddData(item) end
        end,
        tour = { "click Item/AnNiu", "click Item/Toggle", "click 520,430" },
    },
}
