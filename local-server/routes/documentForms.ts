import type { Subsystem } from '../core/server'

/** Application and consent forms, as far as the screens about members need them. */
const routes: Subsystem = (on) => {
  on('GET /documents/forms/settings/', () => ({
    enabled: true,
    permissions: { view: true, request: true, review: true, templates: true },
  }))
  on('GET /documents/forms/requests/{id}/registration/', () => ({
    fields: {
      name: '문하린',
      birth: '2016-05-09',
      gender: '여자',
      tel: '01055507788',
      tel_relation: '어머니',
      email: 'harin@example.com',
      school: '한빛초',
      additional_info: '수영 수업과 겹치지 않는 요일 희망',
    },
    revision: 3,
  }))
}
export default routes
