// Every screen that is not on the way to the first clip. Importing one of them from its own file,
// anywhere on that way, puts it back into the first script.
import { lazyScreen } from './lazyScreen'

export const LearningPathController = lazyScreen(
  async () => (await import('@/course/path/LearningPathController')).LearningPathController,
)
export const StudyOverviewController = lazyScreen(
  async () => (await import('@/vocabulary/stack/StudyOverviewController')).StudyOverviewController,
)
export const LearningCenterHome = lazyScreen(
  async () => (await import('@/vocabulary/home/LearningCenterHome')).LearningCenterHome,
)
export const MyLearning = lazyScreen(async () => (await import('@/profile/MyLearning')).MyLearning)
export const CourseRoute = lazyScreen(async () => (await import('@/shell/CourseRoute')).CourseRoute)
export const StreakRoute = lazyScreen(async () => (await import('@/shell/StreakRoute')).StreakRoute)

const settings = () => import('@/shell/settingsRoutes')
export const SettingsRoute = lazyScreen(async () => (await settings()).SettingsRoute)
export const PreferencesRoute = lazyScreen(async () => (await settings()).PreferencesRoute)
export const DailyTargetRoute = lazyScreen(async () => (await settings()).DailyTargetRoute)
export const TimeZoneRoute = lazyScreen(async () => (await settings()).TimeZoneRoute)
export const ReminderPreferencesRoute = lazyScreen(
  async () => (await settings()).ReminderPreferencesRoute,
)
export const CacheStorageRoute = lazyScreen(async () => (await settings()).CacheStorageRoute)
export const LanguagePreferencesRoute = lazyScreen(
  async () => (await settings()).LanguagePreferencesRoute,
)
export const AccountManagementRoute = lazyScreen(
  async () => (await settings()).AccountManagementRoute,
)
export const AppearanceController = lazyScreen(async () => (await settings()).AppearanceController)

const library = () => import('@/shell/libraryRoutes')
export const ResourcesRoute = lazyScreen(async () => (await library()).ResourcesRoute)
export const VocabularyListRoute = lazyScreen(async () => (await library()).VocabularyListRoute)
export const VocabularyDetailRoute = lazyScreen(async () => (await library()).VocabularyDetailRoute)
export const ClipListRoute = lazyScreen(async () => (await library()).ClipListRoute)

export const OnboardingController = lazyScreen(
  async () => (await import('@/onboarding/OnboardingController')).OnboardingController,
)
