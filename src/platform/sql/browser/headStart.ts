import { connectAhead } from './connections'
import { takeStartFiles } from './startFiles'

for (const file of takeStartFiles()) connectAhead(file)
