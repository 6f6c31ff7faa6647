import { useState } from 'react'
import type { ReactNode } from 'react'
import { useWindowDimensions, View } from 'react-native'
import { useInterfaceLanguage } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { normalizeOnboardingLocale } from './answers/copy'
import { DEFAULT_MAGIC_ANSWERS } from './answers/magicAnswers'
import type { LevelId } from './answers/magicAnswers'
import { MagicBlueprintRedesignScreen } from './deck/MagicBlueprintRedesignScreen'
import type { DeckPreviewMode } from './deck/PlanDeck'
import { MagicOnboardingLaunch } from './launch/MagicOnboardingLaunch'
import type { LiveTrialBeat } from './try-out/LiveTrialBeat'
import { MagicLiveTrialStage } from './try-out/MagicLiveTrialStage'

const nothing = () => {}

/** These screens lay themselves out by the room they have, so they get the whole window. */
function Screen({ children }: { children: (locale: string) => ReactNode }) {
  const { height } = useWindowDimensions()
  const locale = normalizeOnboardingLocale(useInterfaceLanguage())
  return (
    <View className="-mx-page" style={{ height }}>
      {children(locale)}
    </View>
  )
}

export const launchStates: ComponentStates = {
  name: 'MagicOnboardingLaunch',
  states: {
    'as it opens': () => (
      <Screen>
        {(locale) => (
          <MagicOnboardingLaunch locale={locale} onStart={nothing} onLoginExisting={nothing} />
        )}
      </Screen>
    ),
  },
}

const plan = (previewMode: DeckPreviewMode, level: LevelId) => (
  <Screen>
    {(locale) => (
      <MagicBlueprintRedesignScreen
        answers={{ ...DEFAULT_MAGIC_ANSWERS, level }}
        locale={locale}
        previewMode={previewMode}
        notificationsEnabled={previewMode === 'interactive'}
        onBack={nothing}
        onContinue={nothing}
      />
    )}
  </Screen>
)

export const planStates: ComponentStates = {
  name: 'MagicBlueprintRedesignScreen',
  states: {
    'to leaf through': () => plan('interactive', 'words'),
    'on its second card, without reminders': () => plan('card-2', 'advanced'),
    claimed: () => plan('claimed', 'various_topics'),
  },
}

function Trial({ from, level }: { from: LiveTrialBeat; level: LevelId }) {
  const [beat, setBeat] = useState(from)
  const [answers, setAnswers] = useState({ ...DEFAULT_MAGIC_ANSWERS, level })
  return (
    <Screen>
      {(locale) => (
        <MagicLiveTrialStage
          {...{ answers, beat, locale }}
          onChangeBeat={setBeat}
          onChangeAnswers={(change) => setAnswers({ ...answers, ...change })}
          onBack={nothing}
          onComplete={nothing}
        />
      )}
    </Screen>
  )
}

export const trialStates: ComponentStates = {
  name: 'MagicLiveTrialStage',
  states: {
    // The gallery would take the pages that wait beside the shown one for cut texts.
    'from its start (pages too long for the window)': () => (
      <Trial from="scroll-word" level="words" />
    ),
    'the hardest word (pages too long for the window)': () => (
      <Trial from="tap-word" level="advanced" />
    ),
  },
}
