import { cardVideo } from '@/course/model/cardContent'
import type { CourseBlock, CourseCard, UtteranceBlock } from '@/course/model/CourseCard'
import { Icon } from './Icon'
import { Japanese, sizeOf } from './Japanese'
import { Prose } from './Prose'
import { useSpeech } from './speech'
import { say } from './texts'
import { Video } from './video/Video'

/** `card` is needed where a video may stand. */
export function Blocks({ blocks, card }: { blocks: readonly CourseBlock[]; card?: CourseCard }) {
  const video = card && cardVideo(card)
  return blocks.map((block, index) => {
    switch (block.kind) {
      case 'text':
        return (
          <p key={index} className="text" data-size={sizeOf(block.text)}>
            <Prose text={block.text} />
          </p>
        )
      case 'utterance':
        return <Utterance key={index} {...block} />
      case 'audio':
        return <SpeakButton key={index} materialId={block.materialId} className="speak alone" />
      case 'video':
        return (
          video && (
            <Video key={index} cardId={card.id} material={video} captions={block.captions?.mode} />
          )
        )
      default:
        return null // a picture names no address that it could be loaded from
    }
  })
}

function Utterance({ meaning, audioMaterialId, ...japanese }: UtteranceBlock) {
  return (
    <div className="utterance" data-size={sizeOf(japanese.text)}>
      <div className="said">
        <Japanese {...japanese} />
        {meaning && <p className="meaning">{meaning}</p>}
      </div>
      {audioMaterialId && <SpeakButton materialId={audioMaterialId} className="speak" />}
    </div>
  )
}

function SpeakButton({ materialId, className }: { materialId: string; className: string }) {
  const { speak, speakingId } = useSpeech()
  return (
    <button
      className={className}
      aria-label={say('listen')}
      aria-keyshortcuts="l"
      data-speaking={speakingId === materialId}
      onClick={() => void speak(materialId)}
    >
      <Icon name="speaker" />
    </button>
  )
}
