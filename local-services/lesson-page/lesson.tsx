// The page that runs a lesson. It is written for React, and bundled with the much smaller Preact.
import { createRoot } from 'react-dom/client'
import { parseCourseLessons } from '@/course/model/parseCourseCatalog'
import { errorText } from '@/lib/errors/errorText'
import { keepNextTap } from '@/platform/drag-end/keepNextTap'
import { adopt } from './adopt'
import { connectHost, HostContext } from './host'
import { startKeyboard } from './keyboard'
import { LessonPage } from './LessonPage'
import { refuseSecondTaps } from './refuseSecondTaps'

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
