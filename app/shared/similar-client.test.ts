import assert from 'node:assert/strict'
import { test } from 'node:test'
import { findExistingClient } from './similar-client.ts'

test('a client who is entered a second time is found by e-mail, phone or name', () => {
  const clients = [
    { id: '1', name: 'Harbour Ltd', email: 'Office@harbour.example', phone: '07700 900123' },
    { id: '2', name: 'Priya Nair', email: '', phone: '', contacts: [{ email: 'anna@nair.example', phone: '' }] },
    { id: '3', name: 'Gone', email: 'gone@example.com', phone: '', deletedAt: '2026-10-01' },
  ]
  const cases: [draft: Parameters<typeof findExistingClient>[1], found: string | undefined][] = [
    [{ name: 'Somebody else', email: ' office@HARBOUR.example ' }, '1'],
    [{ name: 'Somebody else', phone: '+44 7700 900 123' }, '1'],
    [{ name: 'Somebody else', phone: '+44 (0)7700 900123' }, '1'],
    [{ name: 'Somebody else', email: 'anna@nair.example' }, '2'],
    [{ name: 'harbour  Limited' }, '1'],
    [{ name: 'Priya Nair', email: 'office@harbour.example' }, '1'],
    [{ name: 'Harbour Ltd', id: '1' }, undefined],
    [{ name: 'Harbour', email: '', phone: '123' }, undefined],
    [{ name: 'Gone', email: 'gone@example.com' }, undefined],
  ]
  for (const [draft, found] of cases) assert.equal(findExistingClient(clients, draft)?.id, found, JSON.stringify(draft))
})
