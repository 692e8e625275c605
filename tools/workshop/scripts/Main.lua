-- The workshop lies over the sample and replaces its three entry scripts: ./play --source tools/workshop
function Main() end

-- The statistics ask for the scripts' stack through these two globals.
function G_GetStack() G_GetStackResult = debug.traceback("", 2) end
