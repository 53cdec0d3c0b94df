/*
 * Holds the Korean text for two related jobs: importing photos from a card or folder into the
 * library, and organizing files that arrive through Google Drive. Keys starting with 'import.'
 * cover the settings dialog, including its organize tab, plus the preview and the import results,
 * while 'organize.' keys cover a run of the organizing job. The object is checked against a type
 * derived from the English table, which is imported for its type only.
 */
import type { cardImport as english } from '../en/cardImport.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * Slots are matched by name, not position, so their order may differ between messages: the import
 * summary lists deferred files third and the organize summary lists them last. The 200 in
 * 'import.showingFirst' is literal text beside a {{total}} slot; with 950 files it reads "…950개 중
 * 처음 200개 표시", so a new list cap must be written here as well. Warnings against formatting the
 * card appear both for failed files and for closing midway, since the card may then hold the sole
 * copy of some photos.
 */
export const cardImport: Translation<typeof english> = {
  'import.title': '가져오기 설정',
  'import.saveFailed': '설정을 저장하지 못했습니다',
  'import.selectSourceDialog': '가져올 폴더 선택(SD 카드 등)',
  'import.noLibraryFolder': 'Kivo에 등록된 라이브러리 폴더가 없습니다. 먼저 폴더를 추가해 주세요.',
  'import.source': '가져올 폴더(하위 폴더 포함)',
  'import.chooseFolder': '📂 폴더 선택',
  'import.destination': '저장 위치(Kivo에 등록된 폴더)',
  'import.behavior':
    '가져올 폴더를 하위 폴더까지 검색해 지원되는 파일(NEF, JPG, DNG, ARW, CR3 등)을 yyyy/mm 폴더로 복사합니다. SD 카드 등에 있는 원본 파일은 변경하지 않습니다. SHA-256이 일치하는 파일은 건너뛰고, 이름은 같지만 내용이 다른 파일은 이름을 바꿔 복사합니다.',
  'import.stillsOnly': 'RAW, JPEG, HEIF 사진만 가져옵니다. 동영상, TIFF, PNG 및 기타 파일은 카드에 남습니다.',
  'import.sameDisk':
    '저장 위치가 가져올 폴더와 같은 디스크에 있습니다. 그 디스크를 포맷하면 복사본도 지워집니다.',
  'import.incomplete': '가져오지 못한 파일이 있습니다. 아직 카드를 포맷하지 마세요.',
  'import.emptyFile': '빈 파일입니다.',
  'import.unfinishedFile': '파일이 아직 완전하지 않거나 도중에 변경되었습니다.',
  'import.closing':
    '사진을 아직 가져오는 중입니다\n지금 닫으면 일부 사진은 가져오지 않습니다. 아직 카드를 포맷하지 마세요.',
  'import.previewHint': '가져올 폴더와 저장 위치를 선택하면 미리보기가 표시됩니다.',
  'import.buildingPreview': '미리보기 생성 중…',
  'import.running': '가져오는 중… 잠시 기다려 주세요',
  'import.complete': '✅ 완료: {{applied}} / 건너뜀: {{skipped}} / 보류: {{deferred}} / 실패: {{failed}}',
  'import.sourceFolder': '정리할 폴더',
  'import.chooseSource': '정리할 폴더 선택',
  'import.autoInterval': '자동 가져오기 간격',
  'import.secondsUnit': '초',
  'import.autoHint':
    '켜 두면 이 컴퓨터가 저장된 설정으로 파일 정리를 주기적으로 실행합니다. 모바일에서 직접 실행할 수도 있습니다.',
  'import.extensions': '확장자',
  'import.driveMove': 'Google Drive 안에서 이동',
  'import.driveDestination': '이동 위치(Google Drive의 하위 폴더)',
  'import.chooseDriveDestination': '이동 위치 선택',
  'import.localCopy': '로컬로 복사',
  'import.localDestination': '복사 위치(Mac/외장 SSD)',
  'import.chooseLocalDestination': '복사 위치 선택',
  'import.organizeWarning':
    '⚠ 정리할 폴더는 Kivo에 등록하지 마세요. 등록된 폴더의 파일을 Google Drive 안에서 이동하면 별점, 편집 내용 등의 기록과 파일의 연결이 끊어질 수 있습니다. 자세한 내용은 사용 설명서를 참고해 주세요.',
  'import.run': '파일 {{count}}개 가져오기',
  'import.saveSettings': '설정 저장',
  'import.breakdown': '가져오기 내역',
  'import.total': '합계',
  'import.files': '파일 {{count}}개',
  'import.moreErrors': '…외 {{count}}건',
  'import.pending':
    'Google Drive에서 다운로드하거나 확인하는 중인 파일 {{count}}개는 보류했습니다. 확인이 끝나면 가져올 수 있습니다.',
  'import.noReadyFiles': '다운로드와 확인이 끝난 파일이 아직 없습니다.',
  'import.noFiles': '가져올 파일이 없습니다.',
  'import.columnFile': '파일',
  'import.columnImport': '가져오기',
  'import.showingFirst': '…{{total}}개 중 처음 200개 표시',
  'import.tabImport': '가져오기',
  'import.tabOrganize': '파일 정리',
  'import.localSummary': '새 파일: {{newCount}} / 이름 변경: {{renameCount}} / 건너뜀: {{skipCount}}',

  'organize.missingSettings':
    '파일 정리 설정이 되어 있지 않습니다. “가져오기 설정”의 “파일 정리” 탭에서 정리할 폴더와 이동 위치 또는 복사 위치를 설정해 주세요.',
  'organize.title': '파일 정리 실행',
  'organize.preparing': '준비 중…',
  'organize.running': '파일 정리 중… 잠시 기다려 주세요',
  'organize.closing': '파일을 아직 정리하는 중입니다\n지금 닫으면 나머지 파일은 원본 폴더에 남습니다.',
  'organize.deferred':
    'Google Drive에서 다운로드하거나 확인하는 중인 파일 {{count}}개는 보류했습니다. 자동 가져오기 또는 다음 실행 때 가져옵니다.',
  'organize.complete': '✅ 완료: {{applied}} / 건너뜀: {{skipped}} / 실패: {{failed}} / 보류: {{deferred}}',
};
