import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { RefObject } from 'react'
import { RiveArtwork, useArtworkAhead } from '@/ui/AnimatedArtwork'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useAppActive } from '@/ui/useAppActive'
import { useReducedMotion } from '@/ui/useReducedMotion'
import poster from '../../../../assets/animations/clip-save-star-poster.webp'
import star from '../../../../assets/animations/clip-save-star.riv'
import { ClipActionSheetRow } from '../sheet/ClipActionSheetRow'

type ClipSaveActionProps = {
  saved: boolean
  /** Whose state it is. Another one starts at rest. */
  scope: string
  /** Set by a press on this row: a save from anywhere else fills the star without a burst. */
  burstArmedRef: RefObject<boolean>
  label: string
  disabled?: boolean
  busy?: boolean
  onPress: () => void
}

const BURST_MS = 1667
const { sheetSaveCanvas: side } = nativeVisualTokens.clipActionBar

export function ClipSaveAction({ saved, scope, burstArmedRef, ...row }: ClipSaveActionProps) {
  const reduced = useReducedMotion({ assumed: true })
  const mayMove = useAppActive() && !reduced
  const [bursting, setBursting] = useState(false)
  if (bursting && !mayMove) setBursting(false)

  useArtworkAhead(star, { afterMs: mayMove ? nativeVisualTokens.clipActionSheet.enterMs : null })

  const seen = useRef({ saved, scope })
  const follow = useEffectEvent(() => {
    const isNewSave = saved && !seen.current.saved && scope === seen.current.scope
    setBursting(isNewSave && burstArmedRef.current)
    seen.current = { saved, scope }
    burstArmedRef.current = false
  })
  useEffect(() => follow(), [saved, scope])

  return (
    <ClipActionSheetRow
      {...row}
      icon="clip.save"
      iconWeight="regular"
      iconContent={
        saved && (
          <RiveArtwork
            testID="clip-save-artwork"
            source={star}
            poster={poster}
            playing={bursting}
            durationMs={BURST_MS}
            onFinish={() => setBursting(false)}
            style={{ width: side, height: side }}
          />
        )
      }
      chevron={false}
      selected={saved}
    />
  )
}
