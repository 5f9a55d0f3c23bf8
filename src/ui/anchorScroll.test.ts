import { expect, onTestFinished, test } from 'vitest';
import { anchorScroll } from './anchorScroll';
import { markup } from './Markup';

test('what is read stays in its place while something above it grows, also where the browser does not see to it', async () => {
  const page = markup`
    <div>
      <section style="height: 300px">Recent providers</section>
      <ul>${Array.from({ length: 40 }, (_, row) => markup`<li style="height: 50px">Result ${row}</li>`)}</ul>
    </div>`.toElement();
  document.documentElement.style.overflowAnchor = 'none';
  document.body.append(page);
  const stop = anchorScroll();
  onTestFinished(() => {
    stop();
    page.remove();
    document.documentElement.style.overflowAnchor = '';
  });
  const nextFrame = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
  scrollTo(0, 700);
  await nextFrame();
  await nextFrame();
  const row = page.querySelectorAll('li')[12];
  const place = () => Math.round(row?.getBoundingClientRect().top ?? 0);
  const before = place();
  for (const height of ['550px', '120px']) {
    page.querySelector('section')?.style.setProperty('height', height);
    await nextFrame();
    await nextFrame();
    expect(place()).toBe(before);
  }

  // What comes at the end ends no scroll to it.
  page.append(markup`<p style="height: 100px">Sent</p>`.toElement());
  const end = document.documentElement.scrollHeight - innerHeight;
  scrollTo({ top: end, behavior: 'smooth' });
  await expect.poll(() => Math.abs(scrollY - end)).toBeLessThan(1);
});
