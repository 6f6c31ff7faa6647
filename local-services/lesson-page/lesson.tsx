// The page that runs a lesson. It is written for React, and bundled with the much smaller Preact.
import { createRoot } from 'react-dom/client'
import { parseCourseLessons } from '@/course/model/parseCourseCatalog'
import type { CourseEnvironment } from '@/course/player/host/protocol'
import { errorText } from '@/lib/errors/errorText'
import { keepNextTap } from '@/platform/drag-end/keepNextTap'
import { connectHost, HostContext } from './host'
import { startKeyboard } from './keyboard'
import { LessonPage } from './LessonPage'
import { refuseSecondTaps } from './refuseSecondTaps'
import { adoptMessages } from './texts'

const root = createRoot(document.getElementById('page')!)
startKeyboard()
refuseSecondTaps()
// A kana is drawn with quick strokes, and the tap on "Continue" comes right after them.
document.addEventListener('touchstart', keepNextTap, { passive: true })

connectHost((host) => {
  try {
    parseCourseLessons([host.environment.lesson])
  } catch (error) {
    return host.send({ type: 'failure', tag: 'lesson', message: errorText(error) })
  }
  adopt(host.environment)
  root.render(
    <HostContext.Provider value={host}>
      <LessonPage key={host.environment.session} />
    </HostContext.Provider>,
  )
})

/** Makes the page look like the application around it. */
function adopt({
  language,
  messages,
  colors,
  fontScale,
  safeArea,
  nativeCourseVideo,
}: CourseEnvironment): void {
  const { documentElement } = document
  const { style } = documentElement
  documentElement.lang = language
  adoptMessages(messages)
  for (const [name, color] of Object.entries(colors)) style.setProperty(`--${name}`, color)
  for (const [side, inset] of Object.entries(safeArea))
    style.setProperty(`--safe-${side}`, `${inset}px`)
  style.fontSize = `${100 * fontScale}%`
  // The application's own player lies beneath the page.
  if (nativeCourseVideo) style.background = 'transparent'
}
