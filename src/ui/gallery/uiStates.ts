import { brandIconStates } from '@/ui/BrandIcon.states'
import {
  appButtonStates,
  buttonStates,
  chipStates,
  courseActionStates,
  mediaButtonStates,
} from '@/ui/buttons.states'
import { awaitingStates, choiceCardStates, inputStates } from '@/ui/forms.states'
import { noticeStates } from '@/ui/notices/notices.states'
import { settingsKitStates } from '@/ui/settings-kit/settingsKit.states'
import { textStates } from '@/ui/Text.states'
import { themeStates } from '@/ui/theme/theme.states'
import type { ComponentStates } from './componentStates'

export const uiStates: readonly ComponentStates[] = [
  themeStates,
  textStates,
  brandIconStates,
  buttonStates,
  appButtonStates,
  mediaButtonStates,
  chipStates,
  courseActionStates,
  inputStates,
  choiceCardStates,
  awaitingStates,
  noticeStates,
  settingsKitStates,
]
