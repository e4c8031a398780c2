// Shift swaps: their rows in the lists, and offering, picking, approving and cancelling.
import { defineConversationRow } from '../../widgets/conversation/listRows'
import { defineScreenPart } from '../../widgets/conversation/ScreenPart'
import { ShiftSwapControls } from './ShiftSwapControls'
import { ShiftSwapPanel } from './ShiftSwapPanel'
import { ShiftSwapRow } from './ShiftSwapRow'
import './shiftSwaps.css'
import './shiftSwaps.events'
import './shiftSwaps.subscriptions'

defineConversationRow('shiftswap', ShiftSwapRow)
defineScreenPart('shiftSwapControls', ShiftSwapControls)
defineScreenPart('shiftSwapPanel', ShiftSwapPanel)
