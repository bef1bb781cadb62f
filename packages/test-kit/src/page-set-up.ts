import { firstPause } from '@velmora/core/http/retry-pauses';
import './drawn-page';
import './lean-react';
import '@velmora/ui/theme.css';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { afterEach, beforeEach } from 'vitest';
import { page, type Locator } from 'vitest/browser';
import { cleanup } from 'vitest-browser-react';
import { endPassedTime, makeTimePassable } from './pass-time';
import { pauseEndlessAnimations } from './pause-endless-animations';
import { keepTheTestDay } from './test-day';

// So a test of a lost connection takes a moment, not half a minute.
firstPause.ms = 2;

// Chromium picks the forms of Han letters by the document's language.
document.documentElement.lang = 'zh-Hant';

// By itself, `findElement` waits until the test's own time limit, and the failure then names no line.
const ELEMENT_WAIT_MS = 30_000;
const locatorMethods = Object.getPrototypeOf(Object.getPrototypeOf(page.getByText(''))) as Locator;
const { findElement } = locatorMethods;
locatorMethods.findElement = function (options) {
  return findElement.call(this, { timeout: ELEMENT_WAIT_MS, ...options });
};

// The next test, also one of another file, must begin at the same address. This runs after everything else of the test.
beforeEach(({ onTestFinished }) => {
  const address = location.href;
  onTestFinished(() => history.replaceState(null, '', address));
});
keepTheTestDay();
document.addEventListener('animationstart', pauseEndlessAnimations);
makeTimePassable();
afterEach(endPassedTime);
// The test files share their modules, so the library's own hook would only run for the first file that loads it.
afterEach(cleanup);
// For the same reason, work that one test could not save would keep the page from closing in the next test.
afterEach(() => pageUnsavedWork.forgetUnsent());
