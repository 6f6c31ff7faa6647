import { useMemo } from 'react'
import { View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { useMeasuredSize } from '@/onboarding/shared/useMeasuredSize'
import { Text } from '@/ui/Text'
import { editorialAccent } from '@/onboarding/shared/editorialFont'
import { LaunchDeck } from './LaunchDeck'
import type { LaunchDeckProps } from './LaunchDeck'
import { launchGeometry } from './launchGeometry'

const AREA = { assumed: { width: 350, height: 492 }, tooSmall: { width: 120, height: 180 } }

const CHINESE = { fontSize: 27, lineHeight: 34, letterSpacing: -0.4 }
const ENGLISH = { fontSize: 28, lineHeight: 34, letterSpacing: -0.9 }
const ENGLISH_ACCENT = { fontSize: 29, lineHeight: 34, letterSpacing: -0.3 }

/** The headline, and under it a deck as large as the room allows. */
export function LaunchKineticFlipStage(props: LaunchDeckProps) {
  const { size, isMeasured, onLayout } = useMeasuredSize(AREA)
  const geometry = useMemo(() => launchGeometry(size), [size])
  return (
    <View className="flex-1">
      <Headline locale={props.locale} />
      <View
        className="flex-1 items-center justify-center"
        // Until it is measured it has the wrong size, and would be seen to jump.
        style={{ opacity: isMeasured ? 1 : 0 }}
        onLayout={onLayout}
      >
        <LaunchDeck {...props} geometry={geometry} />
      </View>
    </View>
  )
}

function Headline({ locale }: { locale: string }) {
  const [plain, accent] = locale === 'zh' ? [CHINESE, CHINESE] : [ENGLISH, ENGLISH_ACCENT]
  return (
    <Text role="heading" weight="bold" className="pt-1 pb-1.5 text-center" style={plain}>
      {pickCopy(locale, 'Scroll real clips,\nhear ', '刷真实短片，\n听懂')}
      <Text weight="bold" className="text-action" style={[accent, editorialAccent(locale)]}>
        {pickCopy(locale, 'living Japanese.', '活日语')}
      </Text>
    </Text>
  )
}
