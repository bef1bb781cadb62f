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
// The test files share their modules, so the library's own hook would only run for the first file that loads it.
afterEach(cleanup);
// For the same reason, work that one test could not save would keep the page from closing in the next test.
afterEach(() => pageUnsavedWork.forgetUnsent());
