/**
 * The fields that the server expects in the body of each write. "?" marks optional ones, " | " separates the forms that one address
 * accepts. If the body is a list, each of its records has these fields. Change a line only when the server changes.
 */
export const WRITES: Record<string, string> = {
  'POST /billing/credits/complete/': 'payment_id receipt_id approve',
  'POST /billing/data-transfer/complete/': 'payment_id receipt_id approve',
  'POST /billing/data-transfer/prepare/': '',
  'POST /billing/payments/{id}/reconcile/': 'receipt_id',
  'POST /billing/payments/{id}/refund/': 'amount reason',
  'POST /center/create-with-setting/':
    'center_name contact address address_detail member_title bank_name account_holder account_number attendance_alert_type payment_alert_type transport_alert_type',
  'POST /center/delete-center/{code}/': 'password',
  'POST /center/drive/auth-url/': '',
  'POST /center/drive/disconnect/': '',
  'POST /center/drive/set-folder/': 'folder_id move_existing',
  'POST /center/getting-started/': 'action',
  'PATCH /center/setting/':
    'center_name contact address address_detail member_title color_skin attendance_card_format bank_name account_holder account_number popbill_id popbill_corp_num sender_number gdrive_folder_id gdrive_folder_name gcal_calendar_id attendance_alert_type payment_alert_type transport_alert_type language | popbill_id popbill_corp_num sender_number | attendance_message count_attendance_message leave_message payment_message count_payment_message one_time_payment_message payment_complete_message count_payment_complete_message one_time_payment_complete_message boarding_message off_message kakao_attendance_template_code? kakao_count_attendance_template_code? kakao_leave_template_code? kakao_payment_template_code? kakao_count_payment_template_code? kakao_one_time_payment_template_code? kakao_payment_complete_template_code? kakao_count_payment_complete_template_code? kakao_one_time_payment_complete_template_code? kakao_boarding_template_code? kakao_off_template_code?',
  'POST /certificates/assets/': 'file kind',
  'POST /certificates/batches/':
    'template_id content recipients values issued_on batch_name request_id acknowledge_duplicates',
  'POST /certificates/batches/{id}/retry/': '',
  'POST /certificates/drafts/': 'name data',
  'PATCH /certificates/drafts/{id}/': 'name data revision',
  'POST /certificates/issues/merged-pdf/': 'ids action',
  'PATCH /certificates/issues/{id}/': 'note',
  'POST /certificates/issues/{id}/cancel/': 'reason',
  'POST /certificates/issues/{id}/correct/':
    'template_id content recipients values issued_on batch_name correction_of_id correction_reason request_id acknowledge_duplicates reason',
  'POST /certificates/preview/':
    'template_id content recipients values issued_on batch_name correction_of_id? correction_reason? recipient_index',
  'POST /certificates/templates/': 'name content is_default',
  'PATCH /certificates/templates/{id}/': 'id name content is_default is_builtin?',
  'POST /certificates/validate/':
    'template_id content recipients values issued_on batch_name correction_of_id? correction_reason?',
  'POST /common/memo/direct-upload/': 'kind target_id memo_id expected_revision? request_id name size',
  'POST /common/memo/direct-upload/{id}/content/': 'file',
  'POST /common/memo/direct-upload/{id}/status/': '',
  'POST /common/photo/direct-upload/': 'kind target_id request_id name size',
  'POST /common/photo/direct-upload/{id}/content/': 'file',
  'POST /common/photo/direct-upload/{id}/status/': '',
  'POST /common/support/answer/': 'question audience member_title available_screens',
  'POST /common/support/inquiry/':
    'name email category subject message privacy_agreed website turnstile_token',
  'POST /common/tag/consultation/': 'name color',
  'PUT /common/tag/consultation/{id}/': 'name color',
  'POST /common/tag/lesson/': 'name color',
  'PUT /common/tag/lesson/{id}/': 'name color',
  'POST /common/tag/member/': 'name color',
  'PUT /common/tag/member/{id}/': 'name color',
  'POST /common/tag/staff/': 'name color',
  'PUT /common/tag/staff/{id}/': 'name color',
  'POST /common/work-ai/': 'message context? member_form | choice member_form',
  'POST /common/work-ai/confirm/': 'token acknowledged?',
  'POST /consultation/': 'member prospect status scheduled_at content tag_ids',
  'POST /consultation/bulk/': 'ids action | ids action status | ids action add_tag_ids remove_tag_ids',
  'PUT /consultation/{id}/': 'member prospect status scheduled_at content tag_ids',
  'POST /documents/certificates/preview/':
    'kind person_id purpose period_start period_end selected_detail_ids | kind person_id purpose reference_date',
  'POST /documents/certificates/preview/pdf/': 'preview_token',
  'POST /documents/certificates/records/': 'request_id preview_token tuition_confirmed?',
  'POST /documents/certificates/records/{id}/void/': 'reason',
  'PATCH /documents/certificates/settings/': 'revision issuer',
  'POST /documents/contracts/contracts/':
    'title staff_id recipient_user_id company_name employer_name request_id file',
  'POST /documents/contracts/contracts/{id}/cancel/': 'revision reason',
  'POST /documents/contracts/contracts/{id}/request/':
    'revision source_sha256 signature content_confirmed authority_confirmed expires_days request_id password',
  'POST /documents/contracts/mine/{id}/decline/': 'revision reason',
  'POST /documents/contracts/mine/{id}/sign/':
    'revision review_sha256 signer_name signature content_confirmed electronic_consent submission_id password',
  'POST /documents/forms/public/{token}/':
    'submission_id version answers consents signer_name signer_relation signature',
  'POST /documents/forms/requests/':
    'template_id recipient_name recipient_phone expires_in_days prospect_id? member_id? request_id',
  'POST /documents/forms/requests/{id}/cancel/': 'reason revision',
  'POST /documents/forms/requests/{id}/link/': 'member_id revision',
  'POST /documents/forms/requests/{id}/revise/': 'reason revision',
  'PATCH /documents/forms/templates/{id}/': 'id kind name intro fields consents ready revision?',
  'POST /evaluation-sheets/evaluations/':
    'lesson_ids title date recipients copy_from request_id | lesson_ids title date recipients template_id template_revision request_id | lesson_ids title date recipients schema request_id | lesson_ids title date recipients example_id request_id',
  'PATCH /evaluation-sheets/evaluations/{id}/':
    'revision title date request_id | revision cancel reason request_id',
  'POST /evaluation-sheets/evaluations/{id}/entries/': 'revision recipients request_id',
  'PATCH /evaluation-sheets/evaluations/{id}/entries/{entry}/':
    'revision state answers summary praise next_goal internal_note reason request_id | revision evaluator_id reason request_id',
  'POST /evaluation-sheets/evaluations/{id}/export/': 'entries format',
  'POST /evaluation-sheets/evaluations/{id}/notifications/': 'entries | entries token send request_id',
  'POST /evaluation-sheets/evaluations/{id}/publish/': 'entries visibility request_id',
  'PATCH /evaluation-sheets/settings/': 'revision snippets request_id',
  'POST /evaluation-sheets/templates/': 'schema request_id',
  'PATCH /evaluation-sheets/templates/{id}/': 'schema revision request_id | archived revision request_id',
  'POST /event-participation/events/':
    'title kind start_date end_date deadline owner_id location organizer application_url description internal_note options divisions request_id',
  'PATCH /event-participation/events/{id}/':
    'title kind start_date end_date deadline owner_id location organizer application_url description internal_note options divisions revision request_id | revision action reason request_id',
  'POST /event-participation/events/{id}/attachments/':
    'name url revision entry_id request_id | name file revision entry_id? request_id',
  'POST /event-participation/events/{id}/attachments/{attachment}/': 'revision request_id',
  'POST /event-participation/events/{id}/bulk/': 'entries changes request_id',
  'POST /event-participation/events/{id}/copy/':
    'revision title start_date end_date include_people request_id',
  'POST /event-participation/events/{id}/entries/': 'skip_existing items request_id',
  'PATCH /event-participation/events/{id}/entries/{entry}/':
    'revision division_id? registration? registration_number? attendance? content? reason? internal_note? result_state? score? rank? awards? comment? fee_due? refund_due? correction_reason request_id',
  'POST /event-participation/events/{id}/entries/{entry}/documents/':
    'revision person_id form_request_id checked note request_id',
  'POST /event-participation/events/{id}/entries/{entry}/fees/':
    'revision kind amount date note request_id | revision void_id reason request_id',
  'POST /event-participation/events/{id}/export/': 'entries format kind? | format template',
  'POST /event-participation/events/{id}/import/':
    'mode revision rows external | mode revision rows external confirm token selected_rows request_id',
  'POST /event-participation/events/{id}/notifications/': 'entries | entries token send request_id',
  'POST /event-participation/events/{id}/people/': 'people request_id',
  'PATCH /event-participation/events/{id}/people/{person}/': 'revision name phone request_id',
  'POST /event-participation/events/{id}/publish/':
    'entries attachment_ids | entries attachment_ids confirm request_id',
  'POST /event-participation/events/{id}/teams/':
    'name people request_id | id revision name people representative request_id',
  'POST /exam-builder/assets/': 'file',
  'POST /exam-builder/attempts/{id}/': 'action request_id | action revision answers flags request_id',
  'POST /exam-builder/exams/':
    'title date subject_id subject_name? scope instructions mode questions passages limit_minutes lesson_ids? member_ids starts_at ends_at request_id',
  'PATCH /exam-builder/exams/{id}/':
    'revision title date subject_id subject_name? scope instructions mode questions passages limit_minutes lesson_ids? member_ids starts_at ends_at request_id archived? can_manage? closed? counts? grade_exam_id? id? maximum? owner_name? paper? question_count? state? statistics?',
  'POST /exam-builder/exams/{id}/action/':
    'action preview | action revision active_token? reason copy_members deadline evaluator_id participants request_id',
  'POST /exam-builder/exams/{id}/correction/':
    'exam_revision participants review unpublish kind question_id solutions all_correct recheck_manual reason | exam_revision participants review unpublish kind question_id solutions all_correct recheck_manual reason token confirm send request_id',
  'POST /exam-builder/exams/{id}/export/': 'key | participant_id',
  'POST /exam-builder/exams/{id}/notifications/':
    'exam_revision participants review unpublish kind question_id solutions all_correct recheck_manual reason | exam_revision participants review unpublish kind question_id solutions all_correct recheck_manual reason token confirm send request_id',
  'PATCH /exam-builder/exams/{id}/participants/':
    'action revision active_token? reason copy_members deadline evaluator_id participants request_id | action participants reason request_id',
  'POST /exam-builder/exams/{id}/participants/': 'revision member_ids request_id',
  'POST /exam-builder/exams/{id}/publish/':
    'exam_revision participants review unpublish kind question_id solutions all_correct recheck_manual reason | exam_revision participants review unpublish kind question_id solutions all_correct recheck_manual reason token confirm send request_id',
  'POST /exam-builder/exams/{id}/transfer/':
    'exam_revision participants review unpublish kind question_id solutions all_correct recheck_manual reason | exam_revision participants review unpublish kind question_id solutions all_correct recheck_manual reason token confirm send request_id',
  'POST /exam-builder/questions/':
    'subject_id subject_name unit content request_id | id subject_id subject_name unit content archived revision can_edit request_id',
  'POST /exam-builder/questions/check/': 'content answer',
  'PATCH /exam-builder/questions/{id}/':
    'id subject_id subject_name unit content archived revision can_edit request_id',
  'POST /exam-builder/review/draft/':
    'member start end subject lesson_context? title date mode lesson_ids questions request_id',
  'POST /grade-management/exams/':
    'title date kind owner_id subjects details options family_exam_id lesson_ids member_ids request_id',
  'PATCH /grade-management/exams/{id}/':
    'title date kind owner_id subjects details options family_exam_id lesson_ids revision reason request_id',
  'POST /grade-management/exams/{id}/action/':
    'revision action reason request_id | revision action reason title date copy_members request_id',
  'PATCH /grade-management/exams/{id}/entries/':
    'exam_revision entries request_id | exam_revision action entries reason request_id',
  'POST /grade-management/exams/{id}/entries/': 'exam_revision member_ids request_id',
  'POST /grade-management/exams/{id}/export/': 'format entries | format template',
  'POST /grade-management/exams/{id}/import/':
    'rows reason | rows reason token apply selected_rows request_id',
  'POST /grade-management/exams/{id}/notifications/': 'entries | entries token send request_id',
  'POST /grade-management/exams/{id}/publish/':
    'exam_revision entries options | exam_revision entries options confirm unpublish request_id',
  'PATCH /grade-management/subjects/{id}/': 'revision name archived request_id',
  'POST /homepage/assets/': 'file alt request_id',
  'PATCH /homepage/domain/': '',
  'POST /homepage/domain/': 'hostname',
  'POST /homepage/import/{kind}/': 'source_id',
  'POST /homepage/items/{kind}/':
    'title target description features schedule image is_visible sort_order | name role is_director description career image is_visible sort_order | image caption is_visible sort_order | question answer is_visible sort_order | label url channel is_visible sort_order | title description button_label button_url start_date end_date is_visible sort_order | title body image publish_date is_pinned is_visible sort_order | title url description is_visible sort_order',
  'PATCH /homepage/items/{kind}/{id}/':
    'id title target description features schedule image is_visible sort_order created_at? source_lesson? | id name role is_director description career image is_visible sort_order created_at? source_staff? | id image caption is_visible sort_order created_at? | id question answer is_visible sort_order created_at? | id label url channel is_visible sort_order created_at? | id title description button_label button_url start_date end_date is_visible sort_order created_at? | id title body image publish_date is_pinned is_visible sort_order created_at? | id title url description is_visible sort_order created_at?',
  'PATCH /homepage/site/': 'content sections revision',
  'POST /homepage/site/': 'subdomain',
  'POST /homepage/site/address/': 'revision subdomain',
  'POST /homepage/site/preview/': '',
  'POST /homepage/site/publish/': 'revision',
  'POST /homepage/site/reorder/': 'revision kind ids',
  'POST /homepage/site/reset/': 'revision confirmation',
  'POST /homepage/site/restore/': 'revision',
  'POST /homepage/site/unpublish/': 'revision',
  'POST /inventory/items/':
    'name category unit specification minimum note archived quantity location photo? request_id',
  'POST /inventory/items/{id}/actions/':
    'action revision quantity location destination stock_state damaged unavailable date due_date note recipients assignment_id? operation_id? request_id | action revision name category unit specification minimum note archived photo? request_id',
  'PATCH /inventory/settings/': 'revision locations',
  'POST /inventory/spreadsheet/': 'file | rows request_id',
  'POST /invites/accept/': 'slug',
  'POST /invites/create/': 'member_id ttl_hours | target_type target_id ttl_hours membership_role',
  'POST /lesson-notes/notes/':
    'id lesson_ids member_id date topic content next_goal feedback practice_content practice_minutes expected_revision work_ids? request_id',
  'PATCH /lesson-notes/notes/{id}/':
    'id lesson_ids member_id date topic content next_goal feedback practice_content practice_minutes expected_revision work_ids? request_id',
  'POST /lesson-notes/notes/{id}/delete/': 'expected_revision request_id',
  'POST /lesson/assignment/submission/direct-upload/': 'submission_id request_id name size',
  'POST /lesson/assignment/submission/direct-upload/{id}/complete/': 'comment',
  'POST /lesson/assignment/submission/direct-upload/{id}/status/': '',
  'POST /lesson/assignment/submission/{id}/submit/': 'comment',
  'POST /lesson/create/':
    'title memo tag_ids instructor_ids schedule_mode lesson_days dates start_day end_day time_slots slot_end_times end_time registration_enabled approval_mode capacity_mode capacity slot_capacities allow_waitlist audience target_lesson_ids opens_at closes_at cancel_until publish_registration center_code operation_settings? confirm_schedule_change?',
  'POST /lesson/{id}/applications/register/': 'member_id time_slot_id',
  'POST /lesson/{id}/applications/registrations/{registration}/action/': 'action reason',
  'POST /lesson/{id}/applications/state/': 'state',
  'POST /lesson/{id}/attendance/': 'date records',
  'POST /lesson/{id}/attendance/leave/': 'date records',
  'POST /lesson/{id}/attendance/notify': 'date member_ids alert_type',
  'POST /lesson/{id}/attendance/quick-leave/': 'number',
  'POST /lesson/{id}/attendance/quick/': 'number',
  'POST /lesson/{id}/makeups/':
    'action source_id target_lesson_id date start_time end_time instructor_id due_date note operation_id',
  'PATCH /lesson/{id}/makeups/{makeup}/':
    'action revision target_lesson_id date start_time end_time instructor_id due_date note reason? operation_id | action revision attendance_status reason? operation_id | action revision reason operation_id',
  'PUT /lesson/{id}/members/schedule/': 'member_id attendance_days time_slot_map',
  'POST /lesson/{id}/reservations/': 'member_id slot_id operation_id',
  'POST /lesson/{id}/reservations/slots/': 'date start_time end_time instructor_id capacity operation_id',
  'PATCH /lesson/{id}/reservations/slots/{slot}/': 'action revision reason operation_id',
  'PATCH /lesson/{id}/reservations/{booking}/': 'action revision slot_id? reason operation_id',
  'PUT /lesson/{id}/update/':
    'title? memo? tag_ids? instructor_ids? schedule_mode? lesson_days? dates? start_day? end_day? time_slots? slot_end_times? end_time? registration_enabled? approval_mode? capacity_mode? capacity? slot_capacities? allow_waitlist? audience? target_lesson_ids? opens_at? closes_at? cancel_until? publish_registration? center_code? operation_settings? confirm_schedule_change? quick_leave_min_minutes?',
  'POST /lesson/{lesson}/assignment/{assignment}/submission/prepare/': 'member_id?',
  'POST /lesson/{lesson}/assignment/{assignment}/submit/': 'comment member_id',
  'POST /member-reports/batches/': 'title start end sections lesson_ids member_ids request_id',
  'POST /member-reports/batches/{id}/': 'action reason revision request_id',
  'POST /member-reports/batches/{id}/export/': 'entries published',
  'POST /member-reports/batches/{id}/notifications/': 'entries | entries token send request_id',
  'POST /member-reports/batches/{id}/publish/': 'entries | entries confirm unpublish request_id',
  'PATCH /member-reports/entries/{id}/':
    'revision summary included evaluator_id reason state request_id | revision summary included evaluator_id reason refresh request_id',
  'POST /member/':
    'form_request_id? form_request_revision? prospect_id? name member_id? gender? birth? tel? tel_relation? sub_tel? sub_tel_relation? email? school? address? address_detail? tags start_day? end_day? end_reason? status attendance_alert_type? payment_alert_type? transport_alert_type? additional_info? lesson_schedules photo_upload_id?',
  'POST /member/bulk-delete/': 'member_ids',
  'POST /member/bulk-update/':
    'member_ids add_tag_ids remove_tag_ids | member_ids add_tag_ids remove_tag_ids school | member_ids add_tag_ids remove_tag_ids is_withdrawn end_day | member_ids add_tag_ids remove_tag_ids is_paused',
  'POST /member/bulk-upload/': 'file',
  'POST /member/memo/': 'content file_upload_id?',
  'PUT /member/memo/{id}/': 'content expected_revision? file_upload_id? remove_file?',
  'POST /member/prospect/': 'name gender birth tel email status path note memo',
  'POST /member/prospect/bulk/': 'ids action status?',
  'PATCH /member/prospect/{id}/': 'name? tel? email? gender? birth? expected_values',
  'PUT /member/prospect/{id}/': 'name gender birth tel email status path note memo',
  'PATCH /member/{id}/':
    'name? tel? email? school? sub_tel? gender? birth? address? address_detail? expected_values',
  'POST /member/{id}/unlink/': 'user_id?',
  'POST /member/{id}/update-with-photo/':
    'name member_id? gender? birth? tel? tel_relation? sub_tel? sub_tel_relation? email? school? address? address_detail? tags? start_day? end_day? end_reason? status? attendance_alert_type? payment_alert_type? transport_alert_type? additional_info? lesson_schedules? delete_photo? photo_upload_id?',
  'POST /notices/manage/': 'title content request_key center_scope center_codes target_roles send_push',
  'POST /notices/manage/preview/':
    'title content request_key center_scope center_codes target_roles send_push',
  'PATCH /notices/manage/{id}/': 'title content',
  'POST /notices/manage/{id}/end/': '',
  'POST /notification/check-popbill/': 'popbill_id popbill_corp_num',
  'POST /notification/inbox/{id}/read/': '',
  'POST /notification/recipients/': 'member_ids',
  'DELETE /notification/reservations/{id}/': 'version',
  'PATCH /notification/reservations/{id}/': 'message phone_number receiver_name reserved_at version',
  'POST /notification/reservations/{id}/check/': '',
  'POST /notification/reservations/{id}/send-now/': 'version',
  'POST /notification/send-payment-complete/': 'payment_record_id',
  'POST /notification/send-warning/': 'payment_detail_id',
  'POST /notification/send/': 'phone_number recipients? message send_type alert_type reserveDT? request_key?',
  'PATCH /payment/details/{id}/':
    'amount memo initial_count count_validity_date applied_start_date next_payment_date alert_before_days alert_when_remaining_count alert_type',
  'POST /payment/payssam/connection/': 'action business_number?',
  'POST /payment/payssam/invoices/':
    'phone product_name member payment_method actual_payment_date memo lesson_items request_key',
  'POST /payment/payssam/invoices/{id}/':
    'action | action request_key | action revision note remaining_counts',
  'POST /payment/records/create/': 'member payment_method actual_payment_date memo lesson_items',
  'PUT /payment/records/{id}/': 'member payment_method actual_payment_date memo lesson_items',
  'POST /portfolios/assignments/': 'member_id work_id submission_id request_id',
  'POST /portfolios/direct-upload/': 'member_id work_id name size request_id',
  'POST /portfolios/direct-upload/{id}/content/': 'file',
  'POST /portfolios/direct-upload/{id}/status/': '',
  'POST /portfolios/works/':
    'id member_id lesson_ids title date description expected_revision asset_ids links request_id',
  'PATCH /portfolios/works/{id}/':
    'id member_id lesson_ids title date description expected_revision asset_ids links request_id',
  'POST /portfolios/works/{id}/action/': 'action expected_revision request_id',
  'POST /rank-exams/exams/': 'title date time location notes request_id',
  'PATCH /rank-exams/exams/{id}/':
    'id revision title date time location notes kind state parent_id entries counts?',
  'POST /rank-exams/exams/{id}/cancel/': 'revision reason request_id',
  'POST /rank-exams/exams/{id}/copy/': 'title date kind location notes member_ids? request_id',
  'POST /rank-exams/exams/{id}/deliveries/': 'entries channel purpose message | action token retry',
  'POST /rank-exams/exams/{id}/entries/': 'revision entries request_id',
  'PATCH /rank-exams/exams/{id}/entries/{entry}/':
    'action revision attendance progress scores praise improvement reason internal_note? correction_reason keep_current_grade submit | action revision evaluator_id group position track_id target_tag_id rubric_id | action revision evaluator_id group position reason? reset_scores?',
  'POST /rank-exams/exams/{id}/entries/{entry}/photo/': 'file revision',
  'POST /rank-exams/exams/{id}/export/': 'mode format ids?',
  'POST /rank-exams/exams/{id}/finalize/': 'entries overrides request_id',
  'POST /rank-exams/exams/{id}/publish/': 'entries visibility request_id',
  'POST /rank-exams/exams/{id}/start/': 'revision reason request_id',
  'POST /rank-exams/members/': 'member_ids track_id tag_id',
  'POST /rank-exams/rubrics/': 'name description mode threshold items request_id',
  'PATCH /rank-exams/rubrics/{id}/': 'id name description mode threshold items request_id revision?',
  'PATCH /rank-exams/settings/': 'revision tracks snippets',
  'POST /schedule/': 'title description start end all_day visibility color repeat?',
  'POST /schedule/bulk-delete/': 'ids',
  'PATCH /schedule/{id}/': 'title description start end all_day visibility color',
  'PATCH /seat-lockers/settings/': 'revision mode seat_label',
  'POST /seat-lockers/units/': 'kind location start count padding prefix note request_id',
  'POST /seat-lockers/units/{id}/actions/':
    'action revision note member_id start_date end_date request_id | action revision note assignment_id end_date request_id | action revision note assignment_id target_id target_revision request_id | action revision note assignment_id request_id | action revision note location label request_id | action revision note reason request_id | action revision note request_id',
  'POST /shop/checkout/{id}/': 'order_id',
  'POST /shop/checkout/{id}/resume/': '',
  'POST /shop/draft/': 'buyer shipping request_id cart_key',
  'POST /shop/orders/{id}/cancel/': 'reason',
  'POST /shop/purchases/': 'request_id items expected_amount buyer shipping consent',
  'POST /shop/purchases/{id}/cancel/': 'reason',
  'POST /shop/purchases/{id}/confirm/': 'approve | receipt_id approve',
  'POST /shop/purchases/{id}/payment/': '',
  'POST /shop/quote/': 'items',
  'POST /space-booking/bookings/':
    'facility_id date start end kind all_day person_kind person_id name note repeat_days repeat_until exclude_dates request_id',
  'PATCH /space-booking/bookings/{id}/':
    'facility_id date start end kind all_day person_kind person_id name note repeat_days repeat_until exclude_dates revision series_revision scope request_id | action revision series_revision scope request_id',
  'POST /space-booking/facilities/': 'name step duration buffer description active revision hours request_id',
  'PATCH /space-booking/facilities/{id}/':
    'name step duration buffer description active revision hours request_id',
  'POST /staff/':
    'name staff_id? gender? birth? resident_number? tel? sub_tel? sub_tel_relation? email? address? address_detail? additional_info? status start_day? end_day? end_reason? bank? bank_name? bank_number? salary_form? salary? insurances? position_tags photo_upload_id?',
  'POST /staff/bulk-delete/': 'staff_ids',
  'POST /staff/bulk-update/': 'staff_ids add_tag_ids remove_tag_ids',
  'POST /staff/bulk-upload/': 'file',
  'POST /staff/memo/': 'content file_upload_id?',
  'PUT /staff/memo/{id}/': 'content expected_revision? file_upload_id? remove_file?',
  'PATCH /staff/{id}/': 'name? tel? email? sub_tel? gender? birth? address? address_detail? expected_values',
  'PATCH /staff/{id}/permissions/': 'mode membership_id revision resources',
  'POST /staff/{id}/unlink/': 'all | user_id',
  'POST /staff/{id}/update-with-photo/':
    'name staff_id? gender? birth? resident_number? tel? sub_tel? sub_tel_relation? email? address? address_detail? additional_info? status? start_day? end_day? end_reason? bank? bank_name? bank_number? salary_form? salary? insurances? position_tags? delete_photo? photo_upload_id?',
  'POST /tools/assignments/': 'title description due_date lesson_ids member_ids request_id',
  'PATCH /tools/assignments/{id}/': 'title description due_date lesson_ids member_ids updated_at request_id',
  'PATCH /tools/lesson-tools/': 'lesson_id operation_settings? tools?',
  'PATCH /tools/usage/{id}/': 'enabled expected_enabled',
  'POST /tournament-brackets/brackets/': 'id title date kind participants',
  'PATCH /tournament-brackets/brackets/{id}/': 'title date kind participants revision',
  'POST /tournament-brackets/brackets/{id}/draw/': 'revision',
  'POST /tournament-brackets/brackets/{id}/reset/': 'revision confirm',
  'POST /tournament-brackets/brackets/{id}/result/': 'revision match_id winner scores reason confirm',
  'POST /tournament-brackets/brackets/{id}/start/': 'revision',
  'POST /tournament-brackets/brackets/{id}/swap/': 'revision a b',
  'POST /transport/boarding/{id}/': 'session_id?',
  'POST /transport/off/{id}/': 'session_id?',
  'POST /transport/plan/bulk/':
    'ids action day scope_vehicle direction value session_value? | ids action day scope_vehicle',
  'POST /transport/plan/save_member/': 'member_id plans',
  'POST /transport/sessions/': 'vehicle name kind start_time window_before_min window_after_min',
  'PATCH /transport/sessions/{id}/': 'vehicle name kind start_time window_before_min window_after_min',
  'POST /transport/vehicle/': 'name driver',
  'PUT /transport/vehicle/{id}/': 'name driver',
  'POST /user/biometric/enroll/': 'password',
  'POST /user/biometric/login/': 'token',
  'POST /user/biometric/revoke/': 'biometric_id',
  'DELETE /user/delete/': 'password reason',
  'POST /user/devices/':
    'fcm_token device_type device_name device_id app_version | fcm_token device_type device_name',
  'POST /user/login/': 'username password remember',
  'POST /user/logout/': 'refresh?',
  'PATCH /user/me/edit/': 'user_name email phone_number marketing_agree | push_notification_enabled',
  'POST /user/password-change/': 'old_password new_password',
  'POST /user/password-reset/': 'email',
  'POST /user/password-reset/confirm/': 'uid token new_password',
  'POST /user/refresh/': 'refresh?',
  'POST /user/signup/': 'username email password user_name phone_number marketing_agree',
}
