import { expect, it } from 'vitest'
import { apiClient } from '@/core/apiClient'
import { useLocalServer } from '../../tests/localServer'
import { request } from './request'

useLocalServer()

it.each([
  [() => request.get('B2', '/a/', { params: { page: 2 } }), ['get', '/a/', 'B2', undefined, { page: 2 }]],
  [() => request.get('', '/a/'), ['get', '/a/', undefined, undefined, undefined]],
  [() => request.post('B2', '/a/', { x: 1 }), ['post', '/a/', 'B2', { x: 1 }, undefined]],
  [() => request.put('B2', '/a/1/', { x: 1 }), ['put', '/a/1/', 'B2', { x: 1 }, undefined]],
  [() => request.patch('B2', '/a/1/', { x: 1 }), ['patch', '/a/1/', 'B2', { x: 1 }, undefined]],
  [() => request.delete('B2', '/a/', { data: { x: 1 } }), ['delete', '/a/', 'B2', { x: 1 }, undefined]],
])('sends what it is told for the centre, and answers the data (%#)', async (ask, sent) => {
  apiClient.defaults.adapter = async (config) => {
    const { method, url, headers, data, params } = config
    const body = data && JSON.parse(data)
    const answer = [method, url, headers.get('X-Center-Code'), body, params]
    return { data: answer, status: 200, statusText: '', headers: {}, config }
  }
  expect(await ask()).toEqual(sent)
})
