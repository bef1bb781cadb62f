import './lean-react';
import '@velmora/ui/theme.css';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { afterEach } from 'vitest';
import { cleanup } from 'vitest-browser-react';
import { endPassedTime, makeTimePassable } from './pass-time';
import { keepTheTestDay } from './test-day';

// Chromium picks the forms of Han letters by the document's language.
document.documentElement.lang = 'zh-Hant';

keepTheTestDay();
makeTimePassable();
afterEach(endPassedTime);
// Files share their modules, so the library's own hook would serve only the first file that loads it.
afterEach(cleanup);
// For the same reason, what one test could not save would hold the page of the next.
afterEach(() => pageUnsavedWork.forgetUnsent());
