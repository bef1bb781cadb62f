import '@velmora/ui/theme.css';
import { createRoot } from 'react-dom/client';
import { EXAMPLE_PAGES, ExamplePage } from './example-page';

// The address tells which pages are shown and in which theme, as in `/?page=base-controls&dark`. If it names no page,
// all of them are shown.
const asked = new URLSearchParams(location.search);
document.documentElement.classList.toggle('dark', asked.has('dark'));
const names = asked.has('page') ? asked.getAll('page') : Object.keys(EXAMPLE_PAGES);

const look = asked.has('dark') ? '' : '&dark';
createRoot(document.getElementById('examples')!).render(
  <>
    {!asked.has('bare') && (
      <nav className="flex gap-4 border-b border-line bg-surface px-8 py-3">
        {Object.keys(EXAMPLE_PAGES).map((name) => (
          <a key={name} href={`?page=${name}${asked.has('dark') ? '&dark' : ''}`}>
            {name}
          </a>
        ))}
        <a className="ml-auto" href={`?${names.map((name) => `page=${name}`).join('&')}${look}`}>
          {look ? '深色' : '淺色'}
        </a>
      </nav>
    )}
    {names.map((name) => (
      <ExamplePage key={name} groups={EXAMPLE_PAGES[name] ?? []} />
    ))}
  </>,
);
