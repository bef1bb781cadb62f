import '@velmora/ui/theme.css';
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';

// The least that a React page with our stylesheet can do: no start can be quicker than this one.
createRoot(document.getElementById('word')!).render(createElement('p', null, '工作'));
