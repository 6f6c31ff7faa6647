/*
 * Draws grey blocks with the same measures that the path's layout constants give to the unit
 * header and the nodes, so the page should shift little when the content comes. The whole view is
 * one accessible progress bar with one label, so the blocks aren't announced one by one.
 */
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { Skeleton } from '@/ui/Skeleton'
import { COURSE_PATH_LAYOUT } from './coursePathLayout'
import { PATH_UNIT } from './list/pathUnit'

const { cue, node, track } = COURSE_PATH_LAYOUT
/**
 * An upper limit: `slice` gives fewer rows if the layout lists fewer than five offsets.
 */
const ROWS = 5

/** Stands for the unit header and its first lessons until the learner's place on the path is known. */
export function PathSkeleton() {
  useTranslation()
  return (
    <View
      accessible
      role="progressbar"
      aria-busy
      aria-label={t('加载中…')}
      className="flex-1 items-center overflow-hidden"
      style={{ paddingHorizontal: PATH_UNIT.inset }}
    >
      <Skeleton
        className="w-full"
        style={{
          height: PATH_UNIT.minHeight,
          borderRadius: PATH_UNIT.radius,
          marginBottom: cue.reserve + track.nodeGap,
        }}
      />
      {track.offsets.slice(0, ROWS).map((offset, row) => (
        <Skeleton
          key={row}
          style={{
            width: node.width,
            height: node.faceHeight,
            borderRadius: node.radius,
            marginBottom: track.nodeGap,
            transform: [{ translateX: offset }],
          }}
        />
      ))}
    </View>
  )
}
