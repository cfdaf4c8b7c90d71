/*
 * Tests the list functions, and the functions that find and mark mentions in comments.
 */
import { expect, test } from 'vitest'
import { extractTaggedUsersFromCommentBody, highlightTaggedUsersFromCommentBody } from '../mentions.ts'
import { areListsEqual, uniqueArray } from './utilities.ts'

test('removes duplicates, but not a string and a number with the same text', () => {
  expect(uniqueArray([3, '3', 3, 1])).toEqual([3, '3', 1])
})

test('compares lists by their values, and sorts both lists alphabetically before if the caller wants that', () => {
  expect([areListsEqual([1, 2], ['1', '2']), areListsEqual([2, 1], [1, 2]), areListsEqual([1], undefined)]).toEqual([
    true,
    false,
    false,
  ])
  // Sorting happens in place and by text, so both of the caller's lists end as 10, 9.
  const [a, b] = [
    [9, 10],
    [10, 9],
  ]
  expect(areListsEqual(a!, b, true)).toBe(true)
  expect([a, b]).toEqual([
    [10, 9],
    [10, 9],
  ])
  // The option doesn't reach nested lists: only the outer lists are sorted, so [1, 2] and [2, 1]
  // still differ.
  expect([areListsEqual([[1, 2]], [[1, 2]]), areListsEqual([[1, 2]], [[2, 1]], true)]).toEqual([true, false])
})

// The email tells the two users called Ann apart; only the repeated entry is dropped. The results
// carry just the name and the email.
test('returns the users whose names are in the comment, without duplicates', () => {
  const ann = { fullName: 'Ann', email: 'ann@example.org', value: 'ann', isRead: true }
  const otherAnn = { ...ann, email: 'ann2@example.org' }
  const bo = { fullName: 'Bo', email: 'bo@example.org' }
  expect(extractTaggedUsersFromCommentBody('See Ann', [otherAnn, ann, bo, otherAnn])).toEqual([
    { fullName: 'Ann', email: 'ann2@example.org' },
    { fullName: 'Ann', email: 'ann@example.org' },
  ])
  expect(extractTaggedUsersFromCommentBody('See Ann', undefined)).toEqual([])
})

// "$&" has a meaning in a replacement string, and "(", ")" and "." have one in a regular
// expression; here they must count as plain text. "Ann" comes first in the tags, so "Lee" stays
// outside the span.
test('puts each mention in a span, whatever characters the name contains', () => {
  const body = '@Ann Lee and @B. $& (x), not @Bo'
  const commentTags = [{ fullName: 'Ann' }, { fullName: 'Ann Lee' }, { fullName: 'B. $& (x)' }]
  expect(highlightTaggedUsersFromCommentBody({ body, commentTags })).toBe(
    '<span>@Ann</span> Lee and <span>@B. $& (x)</span>, not @Bo',
  )
  expect(highlightTaggedUsersFromCommentBody({ body })).toBe(body)
})
