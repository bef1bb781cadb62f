/*
 * Draws the find bar into its page's `find-bar` element. The colour preference is applied first,
 * so the bar is first drawn in the right theme.
 */
import '@velmora/ui/theme.css';
import { createRoot } from 'react-dom/client';
import { readDesktopBridge } from '../main/desktop-bridge';
import { FindBar } from './find-bar';
import { followColourPreference } from './follow-colour-preference';

followColourPreference(matchMedia('(prefers-color-scheme: dark)'), document.documentElement);

const element = document.getElementById('find-bar');
if (element) createRoot(element).render(<FindBar bar={readDesktopBridge().findBar} />);
