import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { PortField } from './PortField.tsx';

beforeEach(() => void i18n.changeLanguage('en'));

function Editor() {
  const [port, setPort] = useState(22);
  return <PortField label="Port" port={port} onChange={setPort} />;
}

test('a port that is no number stays as it was typed, and is told', async () => {
  render(<Editor />);
  const field = screen.getByLabelText<HTMLInputElement>('Port');
  await userEvent.type(field, 'a');
  expect(field.value).toBe('22a');
  await userEvent.tab();
  expect(field.value).toBe('22a');
  screen.getByText('Invalid port');
});
