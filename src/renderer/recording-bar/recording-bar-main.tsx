import '@velmora/ui/theme.css';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import type { VelmoraRecordingBar } from '../../shared/velmora-recording-bar';
import { followColourPreference } from '../find-bar/follow-colour-preference';
import { RecordingBar } from './recording-bar';

followColourPreference(matchMedia('(prefers-color-scheme: dark)'), document.documentElement);

const element = document.getElementById('recording-bar');
const bridge = (globalThis as { velmoraRecordingBar?: VelmoraRecordingBar }).velmoraRecordingBar;

// The main process sends what to show as soon as the page has loaded, so the bar must already be listening then.
if (element && bridge) flushSync(() => createRoot(element).render(<RecordingBar bridge={bridge} />));
