import { Animated } from 'react-native'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { startFrameLoop } from '@/lib/startFrameLoop'
import { useNativeDriver } from '@/platform/animation-driver'
import {
  playCardFlickFoley,
  playCardSnapBackFoley,
  playClaimConfirmFoley,
  playClaimGatherFoley,
  playPackTouchHaptic,
  playVelvetFanFoley,
} from './deckCues'
import {
  beginCardDrag,
  jumpToCardIndex,
  releaseCardDrag,
  triggerClaimDeck,
  triggerProgrammaticFlip,
  updateCardDrag,
} from './physics/deckInput'
import type { CardRelease } from './physics/deckInput'
import { createDeckPhysicsWorld, isClaiming } from './physics/deckWorld'
import type { DeckPhysicsWorld, DeckWorldMode } from './physics/deckWorld'
import { stepDeckPhysics } from './physics/stepDeckPhysics'

/** Only the interactive deck is dealt, takes touches and plays its clip. */
export type DeckPreviewMode = 'interactive' | 'card-2' | 'claimed' | 'settled'

export type ShownDeck = Pick<DeckPhysicsWorld, 'topIndex' | 'lifecycle'>

type PlanDeckOptions = {
  cardCount: number
  previewMode: DeckPreviewMode
  reducedMotion: boolean
  onContinue: () => void
}

const DRIVEN = ['x', 'y', 'rotZ', 'scale', 'opacity'] as const
type DrivenPose = Record<(typeof DRIVEN)[number], number>
export type AnimatedPose = Record<keyof DrivenPose, Animated.Value>

/** Of a point, degree or share. A spring goes on for long with less than can be seen. */
const FINEST = 10_000

const SILENT_SNAP_DISTANCE = 12
const TAKEN_AWAY: CardRelease = { dx: 0, dy: 0, vx: 0, vy: 0, durationMs: 999 }

/**
 * Runs the deck's physics for as long as anything moves, and plays its cues. Frames go straight
 * into `poses`, past React; `shown` changes only with the top card and the lifecycle.
 */
export class PlanDeck {
  readonly shown
  readonly poses: readonly AnimatedPose[]
  /**
   * The `zIndex` of each card. It also changes between two lifecycles, when a card has tucked in, but
   * an iPhone's driver can't change it: there the order of views is that of React's tree.
   */
  readonly order
  readonly #drawn: readonly DrivenPose[]
  readonly #options: PlanDeckOptions
  #world: DeckPhysicsWorld
  #stopFrames: (() => void) | undefined

  constructor(options: PlanDeckOptions) {
    const topIndex = options.previewMode === 'card-2' ? 1 : 0
    this.#options = options
    this.#world = createDeckPhysicsWorld(options.cardCount, topIndex, firstMode(options))
    this.shown = createSnapshotStore<ShownDeck>({ topIndex, lifecycle: this.#world.lifecycle })
    this.order = createSnapshotStore<Record<number, number>>(this.#order)
    this.#drawn = this.#world.bodies.map((body) => ({ ...body }))
    this.poses = this.#drawn.map(
      (pose) =>
        Object.fromEntries(
          DRIVEN.map((name) => [name, new Animated.Value(pose[name], { useNativeDriver })]),
        ) as AnimatedPose,
    )
  }

  start(): () => void {
    if (this.#world.lifecycle === 'dealing') this.#run()
    return () => {
      this.#stopFrames?.()
      this.#stopFrames = undefined
    }
  }

  grab(pivot: number): void {
    if (!this.#isInteractive || !beginCardDrag(this.#world, pivot)) return
    playPackTouchHaptic()
    this.#run()
  }

  drag(move: Pick<CardRelease, 'dx' | 'dy' | 'vx'>): void {
    updateCardDrag(this.#world, move)
    this.#run()
  }

  release(release = TAKEN_AWAY): void {
    const outcome = releaseCardDrag(this.#world, release)
    if (outcome === 'flick') playCardFlickFoley()
    if (outcome === 'snap' && Math.abs(release.dx) > SILENT_SNAP_DISTANCE) playCardSnapBackFoley()
    const { topIndex, cardCount } = this.#world
    if (outcome === 'flick' && this.#options.reducedMotion)
      this.#put((topIndex + 1) % cardCount, 'settled')
    else this.#run()
  }

  /** Brings a card to the top. The one that is there already is thrown away. */
  choose(index: number): void {
    if (!this.#isInteractive) return
    const isTop = index === this.#world.topIndex
    if (!(isTop ? triggerProgrammaticFlip(this.#world) : jumpToCardIndex(this.#world, index)))
      return
    playCardFlickFoley()
    if (!isTop && this.#options.reducedMotion) return this.#put(index, 'settled')
    this.#publish()
    this.#run()
  }

  /** Closes the deck and then continues. */
  claim(): void {
    const { lifecycle, topIndex } = this.#world
    if (isClaiming(lifecycle)) return
    if (lifecycle === 'claimed') return this.#options.onContinue()
    if (this.#options.reducedMotion) {
      playClaimConfirmFoley()
      this.#put(topIndex, 'claimed')
      return this.#options.onContinue()
    }
    triggerClaimDeck(this.#world)
    playClaimGatherFoley()
    this.#publish()
    this.#run()
  }

  /** Takes a claim back. */
  reopen(): void {
    const { lifecycle, topIndex } = this.#world
    if (lifecycle === 'claimed') this.#put(topIndex, 'settled')
  }

  get #order(): number[] {
    return this.#world.bodies.map(({ zIndex }) => zIndex)
  }

  get #isInteractive(): boolean {
    return this.#options.previewMode === 'interactive'
  }

  #run(): void {
    this.#stopFrames ??= startFrameLoop(({ deltaMs }) => this.#step(deltaMs))
  }

  #step(deltaMs: number): boolean {
    const step = stepDeckPhysics(this.#world, deltaMs / 1000)
    const entered = step.lifecycleChanged ? step.lifecycle : undefined
    if (!step.isActive) this.#stopFrames = undefined
    if (step.fanOpened) playVelvetFanFoley()
    if (entered === 'claiming-lift') playClaimConfirmFoley()
    this.#publish()
    if (entered === 'claimed') this.#options.onContinue()
    return step.isActive
  }

  /** Without a movement. */
  #put(topIndex: number, mode: DeckWorldMode): void {
    this.#world = createDeckPhysicsWorld(this.#world.cardCount, topIndex, mode)
    this.#publish()
  }

  #publish(): void {
    const { bodies, topIndex, lifecycle } = this.#world
    for (const body of bodies) {
      const drawn = this.#drawn[body.idIndex]!
      for (const name of DRIVEN) {
        const value = Math.round(body[name] * FINEST) / FINEST
        if (value === drawn[name]) continue
        drawn[name] = value
        this.poses[body.idIndex]![name].setValue(value)
      }
    }
    this.order.update(this.#order)
    this.shown.update({ topIndex, lifecycle })
  }
}

function firstMode({ previewMode, reducedMotion }: PlanDeckOptions): DeckWorldMode {
  if (previewMode === 'claimed') return 'claimed'
  return previewMode === 'interactive' && !reducedMotion ? 'deal' : 'settled'
}
