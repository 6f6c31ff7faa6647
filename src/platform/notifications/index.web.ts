import type { LoadNotificationsModule } from './contract'

// A page can't have anything shown at a time when it is closed.
export const loadNotificationsModule: LoadNotificationsModule = () => undefined
