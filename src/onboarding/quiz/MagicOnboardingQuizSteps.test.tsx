// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { DEFAULT_MAGIC_ANSWERS } from '@/onboarding/answers/magicAnswers'
import type { MagicAnswers } from '@/onboarding/answers/magicAnswers'
import { pass, press, setUpShowcase, wrapper } from '@/onboarding/showcase.fixture'
import { MagicOnboardingQuizSteps } from './MagicOnboardingQuizSteps'
import { QUESTIONS } from './questions'
import type { QuizStep } from './questions'

setUpShowcase()

/**
 * Renders one question with the given answers laid over the defaults, and returns the spy that
 * records the patches. The answers never change after a press, because nothing feeds the patch
 * back in.
 */
function ask(step: QuizStep, given: Partial<MagicAnswers> = {}) {
  const onChangeAnswers = vi.fn()
  const answers = { ...DEFAULT_MAGIC_ANSWERS, ...given }
  const actions = { onChangeAnswers, onBack() {}, onContinue() {} }
  render(<MagicOnboardingQuizSteps step={step} answers={answers} {...actions} />, { wrapper })
  return onChangeAnswers
}

it.each<{ card: string; given?: Partial<MagicAnswers>; patch: Partial<MagicAnswers> }>([
  { card: 'goal-travel', patch: { goal: 'travel' } },
  { card: 'pace-20', patch: { dailyWords: 20 } },
  {
    card: 'level-advanced',
    patch: { level: 'advanced', audioSequence: 'clip', subtitleMode: 'target' },
  },
  { card: 'pain-habit', patch: { pains: ['subtitles', 'habit'], lastPain: 'habit' } },
  {
    card: 'pain-subtitles',
    patch: { pains: ['subtitles'], lastPain: 'subtitles', subtitleMode: 'target' },
  },
  {
    card: 'pain-structure',
    given: { pains: ['structure', 'speed'] },
    patch: { pains: ['speed'], lastPain: 'structure', audioSequence: 'word_first' },
  },
])('answers $card with $patch', ({ card, given, patch }) => {
  // The part before the first hyphen names the step: "pain-habit" opens "quiz-pain".
  const onChangeAnswers = ask(`quiz-${card.split('-')[0]}` as QuizStep, given)
  press(`magic-${card}`)
  // One call with one argument: a second call or an extra field in the patch fails the test.
  expect(onChangeAnswers.mock.calls).toEqual([[patch]])
})

it('moves its scene and its fox without drawing the question again', async () => {
  // The spy still runs the real question. It is seen because the component looks the question up
  // in QUESTIONS when it renders.
  const question = vi.spyOn(QUESTIONS, 'quiz-goal')
  ask('quiz-goal', { goal: 'jlpt' })
  const seen = []
  for (let step = 0; step < 6; step += 1) {
    // The waits add up to 100, 820, 1540 and so on, one reading for each scene.
    await pass(step === 0 ? 100 : 720)
    seen.push(screen.getByText(/^N\d$/).textContent)
  }
  // The sixth reading shows the scenes starting over after N1.
  expect(seen).toEqual(['N5', 'N4', 'N3', 'N2', 'N1', 'N5'])
  // A single call proves that the moving scene didn't render the whole screen again.
  expect(question).toHaveBeenCalledTimes(1)
})
