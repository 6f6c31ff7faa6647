import type { CourseEnvironment } from '@/course/player/host/protocol'
import { adoptMessages } from './texts'

/** Makes the page look like the application around it. */
export function adopt({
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
  for (const name of Object.keys(colors)) style.setProperty(`--${name}`, colors[name]!)
  for (const side of ['top', 'left', 'right'] as const)
    style.setProperty(`--safe-${side}`, `${safeArea[side]}px`)
  style.fontSize = `${100 * fontScale}%`
  // The application's own player lies beneath the page.
  if (nativeCourseVideo) style.background = 'transparent'
}
