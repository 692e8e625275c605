-- Plays the cut-scenes of cuts/. Their timelines move a node "Eye", which the camera follows, and call the functions at the end.
local Texts, View = require "Logic/Texts", require "UI/View"
local World, Eye = require "World/World", require "World/Eye"
local Objects = VQ.AB.VQ_SceneObject_AB

local SPEAKERS = { "Narrator", "Warden" } -- by the number of the line
local HEADING_SECONDS = 0.5

local CutScene = View.New("CutSceneView", { isAlone = true })

-- "cut" has the "template", the place "at" which it stands, and the name of the text for its "heading". Its "onCue" is called by a
-- currency clip, and its "onEnd" when it is over or skipped.
function CutScene.Play(cut)
    if CutScene.host then return end
    CutScene.cut = cut
    CutScene:Open()
end

function CutScene:Build()
    self:Show("Skip/Label", "Skip")
    self:Show("Heading/Words", self.cut.heading)
    self:OnClick("Skip", function() self:Close() end)
    self.object = Objects.CreateInstantiateLua(self.cut.template)
    self.object.Node.Position = self.cut.at
    self.control = self.object:GetComponent("TimeLineControl")
    self.control.OnPlayEndAction = function() self:Close() end
    self.control:Play()
    World.WalkTo(nil)
    World.hero.isWatching = true -- and so is not hit by a monster that has followed
    Eye.Borrow(self.object.Node:Find("Eye"))
end

function CutScene:Forget()
    self.control.OnPlayEndAction = nil
    self.control:Stop()
    Eye.Borrow(nil)
    Objects.DestroyLua(self.object)
    if not World.hero then return end
    World.hero.isWatching = false
    self.cut.onEnd()
end

local clips = {}

function clips.ShowSkipButton(isShown) CutScene.parts.Skip.Owner:SetActive(isShown) end
function clips.ShowBossName(isShown) CutScene:Get("Heading", "CanvasGroup"):TweenFade(isShown and 1 or 0, HEADING_SECONDS) end

function clips.StartAlphaFade(color, from, to, seconds)
    local curtain = CutScene:Get("Curtain", "Image")
    curtain.Color = color:WithAlpha(from)
    curtain:TweenFade(to, seconds)
end

-- The number is -1 when the line ends.
function clips.ShowDialogue(number)
    CutScene:Label("Speaker").text = number > 0 and Texts.Get(SPEAKERS[number]) or ""
    CutScene:Label("Line").text = number > 0 and Texts.Get("Line" .. number) or ""
    CutScene:Get("Line", "TypewriterEffect"):StartShow()
end

function clips.TimeLineCurrencyProcessFrame() CutScene.cut.onCue() end
function clips.TimeLineCurrencyPause() end

-- When the program ends during a cut-scene, the screen is destroyed before the clips end.
for name, clip in pairs(clips) do
    clips[name] = function(...)
        if CutScene.host and not CutScene.parts.Skip:IsNil() then clip(...) end
    end
end
VQ.Manager.VQ_TimeLineManager.GetInstance():Attach(clips)

return CutScene
