-- Ten thousand items in a list that has only the cells which fill its view, and the chosen item beside it.
local Texts = require "Logic/Texts"
local World, Looks, Wardrobe = require "World/World", require "World/Looks", require "Data/Wardrobe"
local Gear, Fight = require "Logic/Gear", require "Fight/Fight"
local Resources = VQ.Manager.VQ_ResourceManager

local SPRITE = 1 -- kinds of assets have numbers
local GROUPS = { "All", "Weapons", "Armour", "Supplies" }
local CELLS_A_FRAME = 64

local function Items() return require "Data/Items" end -- ten thousand are made only when the bag is opened

local Bag = require("UI/View").New("BagView", { isWindow = true })

function Bag:Build()
    self.pictures = {}
    self.list = self:Get("List", "VQ_UIListViewLoop")
    self.host:RegisterListView(self.list)
    self:Show("Title", "Bag")
    for _, group in ipairs(GROUPS) do
        self:Show(group .. "/Label", group)
        self:OnChoice(group, group == "All", function() self:List(group) end)
    end
    self:OnClick("Hold", function() self:Hold() end)
    self:OnClick("Share", function() self:Share() end)
    self:List("All")
end

-- Sends a link to the chosen item to the chat.
function Bag:Share()
    Network.Send("Say", { text = ("[#%d]"):format(self.chosen.number) })
    self:Close()
end

-- Opens the bag with only this item, as a link does.
function Bag:Present(item)
    self:Open()
    self:Fill { item }
end

-- The number that the chosen item has in a look; nil if it is no weapon.
function Bag:Weapon()
    for number, kind in ipairs(Wardrobe.Weapon.choices) do
        if kind == self.chosen.kind then return number end
    end
end

function Bag:Hold()
    local item = self.chosen
    if item.heals then return self:Use(item) end
    local isWorn = Gear.IsWorn(item)
    if isWorn then Gear.PutAway(item) else Gear.Wear(item) end
    if self:Weapon() then World.Wear(Looks.With(World.hero.look, "Weapon", isWorn and Wardrobe.Weapon.default or self:Weapon())) end
    self:Describe(item)
end

function Bag:Use(item)
    if Fight.player:Heal(item.value) == 0 then return end
    item.amount = item.amount - 1
    if item.amount == 0 then
        Items().Remove(item)
        return self:List(self.group)
    end
    self.list:UpdateData(item, self.place)
    self:Describe(item)
end

function Bag:List(group)
    self.group = group
    self:Fill(Items()[group])
end

function Bag:Fill(items)
    self.list:SetSelectedIndex(-1)
    self.list:Clear()
    for _, item in ipairs(items) do self.list:AddData(item, CELLS_A_FRAME) end
    self.place = 0
    self:Describe(items[1])
    self:Show("Count", "Count", Texts.Number(#items))
    self.parts.Count.Owner:SetActive(#items > 1)
end

-- Each loaded asset is unloaded once, in "Forget".
function Bag:Picture(item)
    self.pictures[item.kind] = self.pictures[item.kind] or Resources.LoadAsset(item.kind, SPRITE)
    return self.pictures[item.kind]
end

function Bag:Forget()
    for _, picture in pairs(self.pictures) do Resources.GetInstance():UnloadAsset(picture) end
end

function Bag:Describe(item)
    local color = item.rarity.color
    self:Get("Picture", "Image").Sprite = self:Picture(item)
    self:Get("Halo", "Image").Color = color:WithAlpha(0.5)
    self:Show("Name", "ItemName", Texts.Get(item.kind), Texts.Get(item.origin))
    self:Show("Rarity", "Rank", Texts.Get(item.rarity.name), Texts.Number(item.number))
    self:Label("Rarity").Color = Color.Lerp(color, Color.White, 0.2)
    self:Show("Value", item.heals and "HealingValue" or item.group .. "Value", item.value)
    self:Show("Story", item.group .. "Story")
    self.chosen = item
    self.parts.Hold.Owner:SetActive(item.heals or item.group ~= "Supplies")
    self:Show("Hold/Label", item.heals and "Use" or Gear.IsWorn(item) and "PutAway" or "Hold")
end

-- The fight goes on behind the bag, and whoever is hurt there may want the potion that is chosen already.
function Bag:Update()
    if not self.host then return end
    local item, player = self.chosen, Fight.player
    local isAllowed = not item.heals or item.amount > 0 and player:IsAlive() and player.health < player.kind.health
    local button = self:Get("Hold", "VQ_UIButton")
    if button.Interactable ~= isAllowed then button:SetValid(isAllowed) end
end

-- The list asks whenever a cell comes to show another item.
function Bag.OnListViewInit(_, cell, item)
    local function part(name, class) return cell.Node:Find(name):GetComponent(class) end
    part("Icon", "Image").Sprite = Bag:Picture(item)
    part("Frame", "Image").Color = item.rarity.color:WithAlpha(0.7)
    part("Glow", "Image").Color = item.rarity.color:WithAlpha(0.3)
    part("Amount", "VQ_UIText").text = item.amount > 1 and tostring(item.amount) or ""
end

-- Only an item that has its cell can be chosen.
function Bag:OnCellCreated(list) list:SetSelectedIndex(0) end

-- The list scrolls to the first item before it chooses it, and by then the bag may have been closed.
function Bag.OnListViewSelected(_, index, item)
    if not Bag.host then return end
    Bag.place = index
    Bag:Describe(item)
end

return Bag
