/** One-way messages between the main process and a recorder page. */
export const RECORDER_CHANNELS = {
  start: 'recorder:start',
  started: 'recorder:started',
  stop: 'recorder:stop',
  chunk: 'recorder:chunk',
  ended: 'recorder:ended',
} as const;

/** One-way messages between the main process and the Recording Bar. */
export const RECORDING_BAR_CHANNELS = {
  show: 'recording-bar:show',
  stop: 'recording-bar:stop',
} as const;
