// A style sheet is imported only for its effect: the bundler adds it to the page.
declare module '*.css';
