// A style sheet is imported for its effect alone; the bundler puts it into the page.
declare module '*.css';
