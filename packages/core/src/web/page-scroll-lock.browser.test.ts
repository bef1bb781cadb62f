/*
 * Checks that the page stays locked until each holder has released it, that the inline styles then
 * return, and that padding replaces the scroll bar. The first test changes the real document, so
 * its styles and content are cleared after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { lockPageScroll } from './page-scroll-lock';

const root = document.documentElement;

afterEach(() => {
  root.removeAttribute('style');
  document.body.removeAttribute('style');
  document.body.innerHTML = '';
});

test('after the last lock is released, the page scrolls again and has its original styles', () => {
  root.style.overflow = 'scroll';
  const upper = lockPageScroll();
  const lower = lockPageScroll();
  upper();
  // A repeated release must not count twice, or the lock of `lower` would end here.
  upper();
  expect(root.style.overflow).toBe('hidden');
  lower();
  expect(root.style.overflow).toBe('scroll');
  expect(document.body.style.paddingRight).toBe('');
});

test('the space of the scroll bar is kept free', () => {
  const body = { style: { paddingRight: '' } };
  // The bar is 1000 - 985 = 15 pixels wide; with the computed padding of 8 this makes 23.
  const page = {
    documentElement: { clientWidth: 985, style: { overflow: '' } },
    body,
    defaultView: { innerWidth: 1000, getComputedStyle: () => ({ paddingRight: '8px' }) },
  } as unknown as Document;
  const release = lockPageScroll(page);
  expect(body.style.paddingRight).toBe('23px');
  release();
  expect(body.style.paddingRight).toBe('');
});
