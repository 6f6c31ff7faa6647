// Runs before the lesson's own script. Android's web view isn't always kept up to date: this alone
// has to run in every version, so it is bundled for the oldest, and calls nothing that is newer.
import type { CourseInitMessage } from '@/course/player/host/protocol'
import { adopt } from './adopt'
import { listen, post } from './channel'
import { say, type TextName } from './texts'

const canRun = 'at' in Array.prototype // since version 92
if (canRun) standIn()
else {
  // What follows in the document is no script then, but text that nobody sees.
  document.write('<plaintext hidden>')
  listen(
    (record: Partial<CourseInitMessage>) => record.environment && sayOutdated(record.environment),
  )
}

/** Offers what came with the versions 93 and 97. */
function standIn(): void {
  provide(Object, 'hasOwn', (record: object, key: PropertyKey) =>
    Object.prototype.hasOwnProperty.call(record, key),
  )
  provide(
    Array.prototype,
    'findLastIndex',
    function (this: unknown[], holds: (item: unknown) => boolean) {
      let index = this.length - 1
      while (index >= 0 && !holds(this[index])) index -= 1
      return index
    },
  )
  provide(
    Array.prototype,
    'findLast',
    function (this: unknown[], holds: (item: unknown) => boolean) {
      return this[this.findLastIndex(holds)]
    },
  )
}

function provide(owner: object, name: string, value: unknown): void {
  if (!(name in owner)) Object.defineProperty(owner, name, { value })
}

function sayOutdated(environment: CourseInitMessage['environment']): void {
  const { session, lesson } = environment
  adopt(environment)
  const page = document.getElementById('page')!
  page.innerHTML =
    '<main class="completion"><h1></h1><p class="note"></p></main><footer><button class="action"></button></footer>'
  const write = (selector: string, name: TextName) =>
    void (page.querySelector(selector)!.textContent = say(name))
  write('h1', 'outdated')
  write('p', 'outdatedNote')
  write('button', 'leave')
  page.querySelector('button')!.onclick = () =>
    post({ session, id: String(Date.now()), method: 'exit' })
  // Only then does the application show the page.
  post({ type: 'rendered', session, lessonId: lesson.id, cardId: null })
}
