import { expect, test } from 'vitest'
import { validatePhoneNumber, validateUrl } from './validation.ts'

test.each([
  [true, ['123-456-7890', '123.456.7890', '123 456 7890', '1234567890', '(123) 456 7890', 'call 123-456-7890 ext. 5']],
  [false, ['(123) 456-7890', '(123)456-7890', '123 4567890', '+46 70 123 45 67', '123--456--7890', '12345678', '']],
])('validatePhoneNumber returns %j', (isNumber, texts) => {
  for (const text of texts) expect(validatePhoneNumber(text), text).toBe(isNumber)
})

test.each([
  [
    true,
    [
      'http://example.org',
      'HTTPS://example.org:8080/a//b/file.html?x=1&y=%20#part_1',
      'a.b--c.example.org/',
      '999.999.999.999',
      'example.org?',
      'example.org#',
    ],
  ],
  [
    false,
    [
      '',
      'ftp://example.org',
      '//example.org',
      'http://localhost:80',
      'example.org.',
      'example.o',
      'example.c0m',
      '-a.org',
      'a-.org',
      'a_b.org',
      '1.2.3.4.5',
      'example.org:',
      'example.org/a b',
      'me@example.org',
      'example.org/a,b',
      'example.org?a?b',
      'example.org#a.b',
      'example.org\n',
    ],
  ],
])('validateUrl returns %j', (isAddress, texts) => {
  for (const text of texts) expect(validateUrl(text), text).toBe(isAddress)
})

test('checks even long text quickly', () => {
  const started = performance.now()
  for (const part of ['a', 'a.', 'a-', '1', 'a.aa/', '1.']) expect(validateUrl(`${part.repeat(100_000)}!`)).toBe(false)
  expect(performance.now() - started).toBeLessThan(1000)
})
