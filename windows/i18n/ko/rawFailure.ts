/*
 * Gives the Korean wording for the dialog shown when a RAW file cannot be opened or an export
 * fails. Unlike the keyed message tables, it has short property names and takes its type straight
 * from the English module.
 */
import type { RawFailureTexts } from '../en/rawFailure.ts';

/**
 * 'unsupported' and 'guidance' belong together: they say nothing was exported and that retrying
 * with the same settings will not help. The disk, access and file-in-use texts instead name
 * something the user can put right first, and several of them then suggest trying again.
 */
export const rawFailure: RawFailureTexts = {
  title: 'RAW를 열 수 없습니다',
  unsupported:
    '현재 Nikon SDK로는 이 RAW를 열 수 없습니다. JPEG/HEIF로 내보내지 않았으며 사진 앱에도 추가하지 않았습니다.',
  guidance:
    '같은 설정으로 다시 시도해도 열 수 없습니다. 이 파일을 지원하는 SDK가 포함된 Kivoma 업데이트가 있는지 확인해 주세요. 또는 카메라에서 저장한 JPEG나 이 카메라를 지원하는 소프트웨어로 변환한 이미지를 사용해 주세요. 썸네일이 보여도 RAW 현상은 지원되지 않을 수 있습니다.',
  failed: '내보내지 못했습니다',
  close: '닫기',
  help: 'Nikon SDK 지원 정보',
  retry: '다시 시도',
  selected: '실패한 파일은 선택된 상태로 남아 있습니다. 원인과 내보내기 설정을 확인해 주세요.',
  hlgIncompatible:
    'HDR HEIF는 현재 조정 항목 중 일부를 지원하지 않습니다. 지원되지 않는 항목을 재설정하거나 JPG로 내보내 주세요.',
  noEngine: '이 파일을 현상할 수 있는 엔진이 설치되어 있지 않으며, 원본 크기의 내장 JPEG도 없습니다.',
  damaged: '이미지를 불러올 수 없습니다. 파일이 손상되었거나 불완전할 수 있습니다.',
  unreadableEdit: '저장된 편집을 읽을 수 없습니다. 편집기에서 다시 편집하거나 편집 내용을 삭제해 주세요.',
  diskFull: '디스크 공간이 부족합니다. 공간을 확보한 다음 다시 시도해 주세요.',
  noAccess: '접근이 거부되었습니다. 폴더의 권한을 확인하거나 다른 폴더를 선택해 주세요.',
  notFound: '파일 또는 폴더를 찾을 수 없습니다. 디스크가 연결되어 있는지 확인해 주세요.',
  diskFailed: '디스크가 응답하지 않습니다. 연결을 확인한 다음 다시 시도해 주세요.',
  inUse: '다른 앱에서 이 파일을 사용하고 있습니다. 파일을 닫은 다음 다시 시도해 주세요.',
};
