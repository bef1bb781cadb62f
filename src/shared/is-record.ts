// Bridge scripts import this folder alone.
export { isRecord } from '@velmora/core/is-record';
