import dayjs from 'dayjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fields } from '../../demo/hospital/fields';
import { DMHandoffInputText } from '../fields/DMHandoffInputText';
import { DMHandoffInputTextBox, inBlocks } from '../fields/DMHandoffInputTextBox';
import { toEditorLines, toStoredLines } from '../fields/richLines';
import { samplePlace } from '../testing/samplePlace';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';

const typed = 'K = 5.1 & "stable" <b>not bold</b> – Ärztin 👩‍⚕️ owes $5';

test('a text comes back as it was typed, and says when that was', async () => {
  const { app, hospital } = await signedInApp();
  const place = samplePlace('Code Word', fields.codeWord);
  const text = await show(new DMHandoffInputText(app, place));
  await userEvent.fill(text.field('textarea'), typed);
  expect(text.data.unsaved_changes).toBe(true);
  await text.save();
  expect(text.data.unsaved_changes).toBe(false);

  const again = await show(new DMHandoffInputText(app, samplePlace('Code Word', fields.codeWord)));
  expect(again.field('textarea').value).toBe(typed);
  expect(again.jqDom.textContent).toMatch(/Updated: Today \d\d:\d\d/);
  expect(await hospital.received('/pt_data/input/update')).toHaveLength(1);
});

test.for([
  ['short', DMHandoffInputText, fields.codeWord],
  ['long', DMHandoffInputTextBox, fields.summary],
] as const)(
  'who writes a %s text of an earlier stay again as it was has it stored anew',
  async ([, Text, field]) => {
    const { app, hospital } = await signedInApp();
    app.config.const_show_previous_ind = 1;
    const element = { value: 'No blood products', updt_dt_tm: '01/02/2024 10:00:00', encntr_id: 6000 };
    const reply = { encntr_reg_dt_tm: '03/01/24 10:00:00', elements: [element] };
    const body = { status: 'OK', data: { k7r_data_out: reply } };
    await hospital.fail('/pt_data/input/get', { status: 200, body });
    const text = await show(new Text(app, samplePlace('Text', field)));
    expect(text.jqDom.textContent).toContain('( prior visit at 01/02/2024 )');
    const colourOf = (selector: string) => getComputedStyle(text.field(selector)).color;
    expect(colourOf('footer > ui-icon')).not.toBe(colourOf('footer'));
    await userEvent.type(text.field('textarea'), '!{Backspace}');
    const lift = await hospital.fail('/pt_data/input/update', { refused: 'DOWN' });
    await expect(text.save()).rejects.toThrow();
    expect(text.data.unsaved_changes).toBe(true);
    await lift();
    await text.save();
    expect(text.data.unsaved_changes).toBe(false);
    const sent = await hospital.received('/pt_data/input/update');
    expect(sent.at(-1)?.elements[0]?.values).toMatchObject([{ value: 'No blood products' }]);
  },
);

test('what was written last night is no longer of today after midnight', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { app } = await signedInApp();
  const text = await show(new DMHandoffInputText(app, samplePlace('Code Word', fields.codeWord)));
  await userEvent.fill(text.field('textarea'), 'Blue');
  await text.save();
  await expect.poll(() => text.jqDom.textContent).toMatch(/Updated: Today \d/);
  vi.setSystemTime(dayjs().add(1, 'day').startOf('day').toDate());
  vi.advanceTimersByTime(60_000);
  await expect.poll(() => text.jqDom.textContent).toMatch(/Updated: Yst \d/);
});

test('what does not fit is refused where it is typed: the end of a full text stays', async () => {
  const { app } = await signedInApp();
  const text = await show(new DMHandoffInputText(app, samplePlace('Code Word', fields.codeWord)));
  await userEvent.fill(text.field('textarea'), `${'a'.repeat(243)} 200 mg`);
  text.field('textarea').setSelectionRange(3, 3);
  await userEvent.keyboard('xy');
  expect(text.data.pending_change).toBe(`${'a'.repeat(243)} 200 mg`);
  expect(text.field('textarea').selectionStart).toBe(3);
});

test.each([
  ['heparin to ', '125', '0 units/h'],
  ['heparin ', '25', ' 000 units'],
  ['insulin ', '10', '-12 units'],
  ['heparin ', '12 units', '/kg/h'],
  ['digoxin ', '125 m', 'cg'],
  ['aspirin 81 mg', '', ' daily'],
])(
  'of a dose that is pasted into a full text no part is kept, and its user reads so: %s%s|%s',
  async (kept, lost, rest) => {
    const { app } = await signedInApp();
    const text = await show(new DMHandoffInputText(app, samplePlace('Code Word', fields.codeWord)));
    const before = `${'a'.repeat(249 - kept.length - lost.length)} ${kept}`;
    await userEvent.fill(text.field('textarea'), before + lost + rest);
    expect(text.data.pending_change).toBe(before);
    await expect.element(page.getByText('This text is full.')).toBeVisible();
  },
);

test('the end of a text that is longer than the field stays, also when a colleague has shortened it meanwhile', async () => {
  const { app, hospital } = await signedInApp();
  const long = `${'a'.repeat(290)} heparin 1250`;
  const stored = async (value: string) => {
    const body = { status: 'OK', data: { k7r_data_out: { elements: [{ value }] } } };
    return hospital.fail('/pt_data/input/get', { status: 200, body });
  };
  await stored(long);
  const text = await show(new DMHandoffInputText(app, samplePlace('Code Word', fields.codeWord)));
  const type = async (letter: string) => {
    text.field('textarea').focus();
    text.field('textarea').setSelectionRange(0, 1);
    await userEvent.keyboard(letter);
  };
  await type('b');
  await stored('Short');
  await text._fetchValue();
  text.flush();
  await type('c');
  expect(text.data.pending_change).toBe(long.replace('a', 'c'));
});

test('what is typed while a save is under way stays, and is saved next', async () => {
  const { app, hospital } = await signedInApp();
  const text = await show(new DMHandoffInputText(app, samplePlace('Code Word', fields.codeWord)));
  const lift = await hospital.fail('/pt_data/input/update', { silent: true });
  await userEvent.type(text.field('textarea'), 'Blue');
  const saving = text.save();
  await expect.poll(() => hospital.received('/pt_data/input/update')).toHaveLength(1);
  await userEvent.type(text.field('textarea'), 'berry');
  await lift();
  await saving;
  await text.whenReady();
  expect(text.field('textarea').value).toBe('Blueberry');
  expect(text.data.unsaved_changes).toBe(true);
  await text.save();
  const sent = await hospital.received('/pt_data/input/update');
  expect(sent.map(({ elements }) => elements[0]?.values)).toMatchObject([
    [{ value: 'Blue' }],
    [{ value: 'Blueberry' }],
  ]);
});

test.for([
  ['3/5/2024', '03/05/2024', '2024-03-05'],
  ['After the 2nd dose', 'After the 2nd dose', ''], // written before the site made it a date
])('a stored date "%s" shows as "%s"', async ([value, shown, picked]) => {
  const { app, hospital } = await signedInApp();
  const elements = [{ element_type_id: fields.surgeryDate.element_type_id, value }];
  const body = { status: 'OK', data: { k7r_data_out: { elements } } };
  await hospital.fail('/pt_data/input/get', { status: 200, body });
  const date = await show(new DMHandoffInputText(app, samplePlace('Surgery', fields.surgeryDate)));
  const seen = () => [date.field('.ui-date > span').textContent, date.field('input').value];
  expect(seen()).toEqual([shown, picked]);
  date.field('input').dispatchEvent(new Event('change'));
  expect(seen()).toEqual([shown, picked]);
});

test('a date that is emptied comes back, as the field can store no other', async () => {
  const { app, hospital } = await signedInApp();
  const date = await show(new DMHandoffInputText(app, samplePlace('Surgery', fields.surgeryDate)));
  await userEvent.fill(date.field('input'), '2024-03-05');
  await userEvent.fill(date.field('input'), '');
  expect(date.field('input').value).toBe('2024-03-05');
  expect(date.jqDom.textContent).toContain('03/05/2024');
  await date.save();
  const [sent] = await hospital.received('/pt_data/input/update');
  expect(sent?.elements[0]?.values).toMatchObject([{ value: '03-05-2024' }]);
});

test('a long text travels in pieces and comes back whole', async () => {
  expect(inBlocks('a'.repeat(1201)).map(({ value }) => String(value).length)).toEqual([500, 500, 201]);
  expect(inBlocks('')).toMatchObject([{ value: '', sequence: 0 }]);

  const { app } = await signedInApp();
  const text = `${'x'.repeat(499)}👩‍⚕️ = "second piece"\n${'y\n'.repeat(400)}end`;
  const box = await show(new DMHandoffInputTextBox(app, samplePlace('Summary', fields.summary)));
  await userEvent.fill(box.field('textarea'), text);
  await box.save();
  const again = await show(new DMHandoffInputTextBox(app, samplePlace('Summary', fields.summary)));
  expect(again.field('textarea').value).toBe(text);
});

test.for([
  ['a line break', '<div>one<br>two</div>', '<div>one</div><div>two</div>'],
  ['one within other formats', '<p><b>one<br>two</b> three</p>', '<p><b>one</b></p><p><b>two</b> three</p>'],
  ['the one that an editor keeps', '<div>one<br></div>', '<div>one</div>'],
  [
    'an empty line',
    '<div>one</div><div><br></div><div>two</div>',
    '<div>one</div><div>&nbsp;</div><div>two</div>',
  ],
  ['a list', '<ul><li>one<br>two</li></ul>', '<ul><li><div>one</div><div>two</div></li></ul>'],
  [
    'what somebody pasted',
    '<div onclick="x()">one<img src="https://example.org/a"><script>x()</script></div>',
    '<div>one</div>',
  ],
])('formatted lines stay apart when they are stored: %s', ([, html = '', stored]) => {
  expect(toStoredLines(html)).toBe(stored);
  expect(toStoredLines(toEditorLines(stored ?? ''))).toBe(stored);
});

test('a line break within a tag, as Word writes it, ends no line and breaks no tag', () => {
  expect(toEditorLines('<b\nclass="a">K >5</b>\n5 &lt; 6')).toBe('<b>K &gt;5</b><br>5 &lt; 6');
});

test('one letter typed neither takes a strike away, nor cuts a plain text at its "<", nor joins two lines', async () => {
  const { app, hospital } = await signedInApp();
  for (const [stored, kept] of [
    [
      '<p><strike>Heparin</strike> <i style="text-decoration: line-through">5 mg</i></p>',
      /<s>Heparin.*<s>5 mg/,
    ],
    ['K <normal range. Stop heparin\nINR 2', /K &lt;normal range. Stop heparin<\/div><div>INR 2/],
    ['Hold if <b>BP</b> &lt;90\n10 units at night', /&lt;90<\/div><div>10 units/],
  ] as const) {
    const first = await show(new DMHandoffInputTextBox(app, samplePlace('Illness', fields.illness)));
    first.data.pending_change = stored;
    first.data.unsaved_changes = true;
    await first.save();
    const box = await show(new DMHandoffInputTextBox(app, samplePlace('Illness', fields.illness)));
    await userEvent.click(box.field('[role=textbox]'));
    await userEvent.keyboard('.');
    await box.save();
    const sent = (await hospital.received('/pt_data/input/update')).at(-1);
    expect(
      [sent?.elements[0]?.values ?? []]
        .flat()
        .map(({ value }) => value)
        .join(''),
    ).toMatch(kept);
  }
});

test('a letter that does not fit into a full formatted text is refused, and the caret stays', async () => {
  const { app } = await signedInApp();
  const box = await show(new DMHandoffInputTextBox(app, samplePlace('Illness', fields.illness)));
  box.data.pending_change = '<div>Max per day</div><div>200 mg</div>';
  box.redraw();
  box.flush();
  box._data.max_length = box._data.pending_change.length;
  const editor = box.field('[role=textbox]');
  editor.focus();
  getSelection()?.collapse(editor.firstChild?.firstChild ?? editor, 3);
  await userEvent.keyboard('x');
  await expect.poll(() => editor.textContent).toBe('Max per day200 mg');
  await userEvent.keyboard('{Backspace}');
  expect(editor.textContent).toBe('Ma per day200 mg');
});

test('a formatted text keeps what another client has made bold, and takes what is typed', async () => {
  const { app } = await signedInApp();
  const place = () => samplePlace('Illness', fields.illness);
  const first = await show(new DMHandoffInputTextBox(app, place()));
  first.data.pending_change = '<p>Stable, <b>watch potassium</b></p>';
  first.data.unsaved_changes = true;
  await first.save();

  const box = await show(new DMHandoffInputTextBox(app, place()));
  const editor = box.field('[role=textbox]');
  expect(editor.querySelector('b')?.textContent).toBe('watch potassium');
  expect(box.data.unsaved_changes).toBe(false);
  await userEvent.click(editor);
  await userEvent.keyboard('{End}{Enter}Second line{Shift>}{Enter}{/Shift}third');
  await expect.poll(() => box.data.unsaved_changes).toBe(true);
  await box.save();

  const again = await show(new DMHandoffInputTextBox(app, place()));
  const lines = [...again.field('[role=textbox]').children].map(line => line.textContent);
  expect(lines).toEqual(['Stable, watch potassium', 'Second line', 'third']);
  again.data.pending_change = 'x';
  again.data.unsaved_changes = true;
  again.discard();
  again.flush();
  expect(again.field('[role=textbox]').textContent).toContain('Second line');
});

test('a helper that marks words in a formatted text does not move the page to where the user writes', async () => {
  const { app } = await signedInApp();
  const rich = await show(new DMHandoffInputTextBox(app, samplePlace('Illness', fields.illness)));
  const below = await show(new DMHandoffInputText(app, samplePlace('Code Word', fields.codeWord)));
  below.jqDom.style.marginTop = '2000px';
  below.field('textarea').focus();
  scrollTo(0, 0);
  rich.field('[role=textbox] > div').dataset.marked = 'true';
  await new Promise(requestAnimationFrame);
  expect(scrollY).toBe(0);
});
