import { applicationId } from '@/config/buildIdentity'

/** A browser has nothing to install: it gets the new version by loading the page again. */
export const updatesByReload = applicationId === undefined
