import { memo } from 'react'
import Svg, { ClipPath, Defs, Image, Polygon } from 'react-native-svg'
import fox from '../../../assets/vocabulary/fox-ground-cards.png'
import { useDrawingId } from '@/ui/useDrawingId'

/** In percent of the picture. */
const FOX_LAYER_POLYGONS = {
  body: '0,61 48.5,61 49.1,52 55,52 61,52.5 64.8,52.8 66,56 62.4,62 62.4,65.8 65.6,69.1 67.3,77 65.3,86 67,90 74,100 0,100',
  head: '0,0 100,0 100,50 70,49.6 66,51.6 62,53.1 56,54.4 50,54.15 44,50.9 37,49.2 0,49',
  tail: '65,60 67.6,55.5 73,50.5 81,51 82,89 69,88 65.4,84 65.6,73',
  arm: '28,48.9 41.1,49 47.8,51.2 52.4,53.9 50.5,58.5 47.5,60.6 32,61 28,57',
  braceArm: '60,53 64.1,53.5 68,59.5 68.7,65.4 65.3,68.8 61,67.9 56.9,65.5 54.1,62 54,59 56.2,56.5',
  brace:
    '54.5,59 56.5,57.1 59.4,56.4 62.5,57.6 63.6,60.9 63,64.6 61.8,66.7 58.4,64.9 56.6,64.4 54.4,62',
  fingers:
    '31.3,52.6 34.2,50.4 37.4,50.4 39.7,52.6 41,55.7 39.5,58.2 37.6,57.7 36.9,59.8 33.8,60 31.3,58.6 30.8,56',
}

export type FoxLayerName = keyof typeof FOX_LAYER_POLYGONS

/** One limb, cut out of the fox's picture and left in its place. */
export const FoxLayer = memo(function FoxLayer({ layer }: { layer: FoxLayerName }) {
  const clip = useDrawingId()
  return (
    <Svg width="100%" height="100%" viewBox="0 0 100 100" preserveAspectRatio="none">
      <Defs>
        <ClipPath id={clip}>
          <Polygon points={FOX_LAYER_POLYGONS[layer]} />
        </ClipPath>
      </Defs>
      <Image
        href={fox}
        width={100}
        height={100}
        preserveAspectRatio="none"
        clipPath={`url(#${clip})`}
      />
    </Svg>
  )
})
