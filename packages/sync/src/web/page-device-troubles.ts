/*
 * Creates one device troubles store, which all importers of this module share.
 */
import { createDeviceTroubles } from '../local-workspace-store/device-troubles';

export const pageDeviceTroubles = createDeviceTroubles();
