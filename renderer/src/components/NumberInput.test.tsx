/*
 * Types into a number field under German and checks three things after leaving it: the text its
 * form was given, what the field shows, and whether it is valid.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { NumberInput } from './NumberInput.tsx';

test('a number stands as it was understood once its field is left, and what is none stays to be mended', async () => {
  await i18n.changeLanguage('de');
  function Form() {
    const [value, setValue] = useState('0.5');
    return (
      <>
        <NumberInput value={value} onChange={setValue} />
        <button type="button" onClick={() => setValue('7.25')}>
          {value}
        </button>
      </>
    );
  }
  render(<Form />);
  const field = screen.getByRole<HTMLInputElement>('textbox');
  const leave = (text: string) => {
    fireEvent.change(field, { target: { value: text } });
    expect(field.value).toBe(text);
    fireEvent.blur(field);
    return [screen.getByRole('button').textContent, field.value, field.validity.valid];
  };
  // In German the dot groups thousands, so 4.447 is read as 4447. 12e is no number: its text stays
  // and the field is invalid.
  expect([field.value, leave('4.447'), leave('12e')]).toEqual(['0,5', ['4447', '4447', true], ['NaN', '12e', false]]);
  // A value set from outside replaces even text that couldn't be read.
  fireEvent.click(screen.getByRole('button'));
  expect(field.value).toBe('7,25');
});
