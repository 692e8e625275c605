-- A character that plays actions. The client keeps an action's time and plays its sounds; the script animates.
local TEMPLATE = 0 -- kinds of assets have numbers

local Knight = {}
Knight.__index = Knight

function Knight.New()
    local object = VQ.Manager.VQ_ResourceManager.LoadAsset("knight/Knight", TEMPLATE):Instantiate()
    local self = setmetatable({ animator = object:GetComponent(Stage.Animator), actions = object:GetComponent(ActionProcess) }, Knight)
    self.actions:Attach(self)
    self.actions.OnAnimationLua = Knight.Animate
    self.actions.OnEndSkillLua = Knight.Rest
    object.Node:TweenRotation(Vector3.New(0, 150, 0), 0.6)
    return self
end

function Knight:Play(action)
    if self.actions:IsAllOver() then self.actions:AddAction(action, 1, Vector3.Zero, -1) end
end

function Knight:Animate(state) self.animator:CrossFade(state, 0.1) end

function Knight:Rest()
    self.animator:CrossFade("Idle", 0.1)
    print("The move is over")
end

return Knight
