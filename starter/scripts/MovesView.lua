-- The screen MovesView.template.json: a list of moves, and a button that plays the chosen one.
local MovesView = {}

local chosen, onPlay

function MovesView.Open(moves, play)
    chosen, onPlay = moves[1], play
    local screen = VQ.Manager.VQ_ViewManager.Open("MovesView", MovesView)
    local list = screen.Node:Find("SafeArea/List"):GetComponent(VQ.UI.VQ_UIListView)
    screen:RegisterListView(list)
    screen:RegisterButtonClickEvent(screen.Node:Find("SafeArea/Play"):GetComponent(VQ.UI.VQ_UIButton))
    for _, move in ipairs(moves) do list:AddData(move) end
end

-- The client calls the rest by name.

function MovesView.GetViewPrefabName() return "MovesView" end

function MovesView.OnListViewInit(list, cell, move)
    cell.Name = move
    cell.Node:Find("Label"):GetComponent(Stage.UI.Text).TextValue = move
end

function MovesView:OnCellCreated(list) list:SetSelectedIndex(0) end
function MovesView.OnListViewSelected(list, index, move) chosen = move end
function MovesView.OnButtonClick(button) onPlay(chosen) end

return MovesView
