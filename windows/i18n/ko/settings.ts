/*
 * Provides the Korean text for the settings screen and for the open source licence screen, whose
 * 'ack.' keys share this table. The section names head the table, and the entries beneath follow
 * the same areas: display, integrations, tools, maintenance, data and the retired iCloud sync. For
 * risky actions the wording comes in stages, with a help line, a question that states what will be
 * lost, and a message once it is done. The object is checked against the English table's type, so
 * a new message starts with a key there.
 */
import type { settings as english } from '../en/settings.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * The number key help describes a swap: with the option on, 3 sets a C.TAG and Cmd+3 a rating, and
 * with it off, 3 sets the rating and Cmd+3 the tag. Both halves must change together if the
 * shortcuts do. Nouns come before count slots and 개 follows them, so "파일 {{count}}개" reads
 * correctly for 1 or 500. The trash figures have GB written in the text, so the slots take bare
 * numbers already converted to that unit. The iCloud result gives four separate counts, one per
 * line, and depends on its newlines to stay readable.
 */
export const settings: Translation<typeof english> = {
  'app.settings.title': '설정',
  'app.settings.navigationHelp': '목차에서 항목을 선택해 주세요.',
  'app.settings.contents': '목차',
  'app.settings.section.display': '화면',
  'app.settings.section.raw': 'RAW 현상',
  'app.settings.section.integrations': '연동',
  'app.settings.section.tools': '도구',
  'app.settings.section.maintenance': '유지 관리',
  'app.settings.section.data': '데이터 관리',
  'app.settings.appearance.title': '화면 모드',
  'app.settings.appearance.help':
    '화면마다 시스템, 라이트, 다크 중에서 선택할 수 있습니다. 변경하면 바로 적용됩니다.',
  'app.settings.appearance.thumbnail': '썸네일',
  'app.settings.appearance.preview': '미리보기',
  'app.settings.appearance.edit': '편집',
  'app.settings.appearance.system': '시스템',
  'app.settings.appearance.light': '라이트',
  'app.settings.appearance.dark': '다크',
  'app.settings.appearance.current': '현재: {{appearance}}',
  'app.settings.uiLanguage.title': '언어',
  'app.settings.uiLanguage.label': '표시 언어',
  'app.settings.uiLanguage.help': '화면에 표시할 언어를 선택합니다. 변경하면 바로 적용됩니다.',
  'app.settings.uiLanguage.system': '시스템 기본값',
  'app.settings.display.performance': '표시 성능',
  'app.settings.display.memoryBudget': '빠른 표시에 사용할 메모리',
  'app.settings.display.memoryBudgetHelp':
    'Kivoma를 주로 사용할 때를 기준으로 한 설정입니다. 값이 클수록 썸네일을 더 빨리 불러오고 다시 표시합니다. 다른 앱과 함께 사용한다면 한 단계 낮은 값을 선택해 주세요.',
  'app.settings.display.editControls': '편집 조작',
  'app.settings.display.invertWheel': '휠 방향 반전',
  'app.settings.display.invertWheelHelp':
    '편집 모드에서 마우스 휠로 슬라이더를 조정하는 방향을 반대로 바꿉니다.',
  'app.settings.display.remoteAction': '썸네일 기본 동작',
  'app.settings.display.remoteActionHelp':
    'Remote에서 선택한 썸네일을 미리보기로 열지, 편집으로 열지 선택합니다.',
  'app.settings.display.multiWindow': '다중 창',
  'app.settings.display.separateWindow': '미리보기/편집을 별도 창에서 열기',
  'app.settings.display.separateWindowHelp':
    '썸네일 목록을 그대로 둔 채 선택한 파일을 두 번째 창에 표시합니다.',
  'app.settings.display.restoreSession': '시작할 때 이전 상태 복원',
  'app.settings.display.restoreSessionHelp': '다음에 실행할 때 메인 창과 보조 창의 배치를 복원합니다.',
  'app.settings.display.matchingNames': '이름이 같은 파일',
  'app.settings.display.showRawJpg': '이름이 같은 RAW+JPG 모두 표시',
  'app.settings.display.showRawJpgHelp':
    'RAW와 이름이 같은 JPG/JPEG 파일도 표시합니다. 다음에 스캔할 때부터 적용됩니다.',
  'app.settings.display.stacking': '스택',
  'app.settings.display.burstStack': 'Nikon Z 연사 자동 스택',
  'app.settings.display.burstStackHelp':
    'BurstGroupID가 같고 5분 이내에 촬영한 Nikon Z 파일을 하나로 묶습니다. 대표 이미지는 직접 바꿀 수 있습니다.',
  'app.settings.display.customTags': '사용자 지정 태그',
  'app.settings.display.customTagsEnable': 'C.TAG 사용',
  'app.settings.display.customTagsEnableHelp': '끄면 C.TAG, 태그 팔레트, 썸네일의 태그가 표시되지 않습니다.',
  'app.settings.display.customTagsShortcuts': '숫자 키로 C.TAG 지정',
  'app.settings.display.customTagsShortcutsHelp':
    '켬: 1~9/0 = C.TAG, Cmd+0~5 = 별점. 끔: 0~5 = 별점, Cmd+1~9/0 = C.TAG.',
  'app.settings.display.memory.low': '적게(8 GB용)',
  'app.settings.display.memory.standard': '표준',
  'app.settings.display.memory.32gb': '32 GB용',
  'app.settings.display.memory.64gb': '64 GB용',
  'app.settings.integrations.externalApps': '오른쪽 클릭 메뉴에서 사진을 열 앱을 등록합니다.',
  'app.settings.integrations.noProgram':
    '이 프로그램은 존재하지 않거나 실행할 수 없습니다. 다른 프로그램을 선택하세요.\n{{error}}',
  'app.settings.integrations.lightroom': 'Lightroom 연동',
  'app.settings.integrations.lightroomHelp': '파일을 Adobe Lightroom으로 보냅니다.',
  'app.settings.integrations.adobeApiKeyPlaceholder': 'Adobe API Key 입력',
  'app.settings.integrations.connectLightroom': 'Lightroom에 연결',
  'app.settings.integrations.exiftool': 'exiftool 확장 기능',
  'app.settings.integrations.exiftoolEnable': 'exiftool 확장 기능 사용',
  'app.settings.integrations.exiftoolHelp':
    '카메라가 번호로만 기록한 렌즈의 이름과 초기 카메라의 ISO 감도를 찾습니다. AF 포인트는 exiftool 없이도 읽습니다.',
  'app.settings.integrations.exiftoolInstalled': '✓ exiftool {{version}} 설치됨',
  'app.settings.integrations.exiftoolMissing':
    '⚠ exiftool을 찾을 수 없습니다. 설치 방법은 사용 설명서를 참고해 주세요.',
  'app.settings.integrations.exiftoolRescanHelp':
    'exiftool을 설치하고 이 기능을 켠 다음, 기존 파일을 오른쪽 클릭하고 “다시 스캔”을 선택하면 렌즈 이름을 다시 읽어옵니다.',
  'app.settings.integrations.critique': '비평',
  'app.settings.integrations.critiqueLanguage': '비평 언어',
  'app.settings.integrations.critiqueLanguageHelp':
    'Apple Intelligence가 비평을 작성할 언어입니다. 표시 언어와 별도로 선택할 수 있습니다.',
  'app.settings.integrations.brimlore': 'Brimlore 연동',
  'app.settings.integrations.brimloreHelp': '비평을 Brimlore로 보내 지식 베이스로 활용합니다.',
  'app.settings.integrations.brimloreTokenPlaceholder': 'Brimlore 설정에서 복사해 붙여넣기',
  'app.settings.tools.quilltagExported':
    '메타데이터 {{count}}개를 내보냈습니다. Quilltag에서 가져올 수 있습니다.',
  'app.settings.tools.quilltagExport': 'Quilltag용으로 내보내기(.quilltag)',
  'app.settings.tools.quilltagExportHelp': 'EXIF 메타데이터를 Quilltag용으로 내보냅니다.',
  'app.settings.maintenance.scrub': '동영상 미리보기 프레임',
  'app.settings.maintenance.generating': '생성 중… {{completed}}/{{total}}',
  'app.settings.maintenance.generateScrub': '동영상 미리보기 프레임 생성',
  'app.settings.maintenance.generateScrubHelp': '모든 동영상의 미리보기 프레임을 생성합니다.',
  'app.settings.maintenance.cache': '캐시',
  'app.settings.maintenance.compressConfirm':
    '썸네일 캐시를 압축해 디스크 공간을 절약하시겠습니까? 640px보다 큰 썸네일을 축소합니다. 시간이 걸릴 수 있습니다.',
  'app.settings.maintenance.compress': '썸네일 압축',
  'app.settings.maintenance.compressingProgress': '압축 중… {{current}}/{{total}}',
  'app.settings.maintenance.compressing': '압축 중…',
  'app.settings.maintenance.compressHelp': '640px로 축소해 디스크 공간 절약',
  'app.settings.maintenance.backgroundHelp': '백그라운드에서 실행되며 설정을 닫아도 계속됩니다.',
  'app.settings.maintenance.cacheBusy':
    '백그라운드에서 캐시를 생성하고 있습니다. 완료된 후 다시 시도해 주세요.',
  'app.settings.maintenance.noMissingItems': '누락된 항목이 없습니다.',
  'app.settings.maintenance.refetchConfirm':
    '누락된 항목 {{total}}개(메타데이터: {{metadata}}, 썸네일: {{thumbnails}}, 미리보기 프레임: {{scrub}})를 다시 가져오시겠습니까?',
  'app.settings.maintenance.refetch': '누락된 항목 다시 가져오기',
  'app.settings.maintenance.refetchHelp':
    '파일에 없는 메타데이터, 썸네일, 동영상 미리보기 프레임을 다시 가져옵니다.',
  'app.settings.maintenance.compressDone':
    '압축이 완료되었습니다. 압축 {{compressed}}개, 건너뜀 {{skipped}}개.',
  'app.settings.scrub.confirm':
    '동영상 {{count}}개의 미리보기 프레임을 생성하시겠습니까? 시간이 걸릴 수 있습니다.',
  'app.settings.data.enableDelete': '삭제 기능 사용',
  'app.settings.data.enableDeleteHelp': '파일을 Kivoma 휴지통으로 이동할 수 있게 합니다.',
  'app.settings.data.trashLimit': '휴지통 최대 용량',
  'app.settings.data.trashCurrent': '현재: {{current}} GB / 최대: {{limit}} GB',
  'app.settings.data.trashLimitRange': '{{min}}~{{max}} 사이의 정수를 입력하세요.',
  'app.settings.data.emptyTrashConfirm':
    'Kivoma 휴지통에 있는 모든 파일을 영구 삭제하시겠습니까? 이 작업은 취소할 수 없습니다.',
  'app.settings.data.emptyTrash': '휴지통 비우기',
  'app.settings.data.emptyTrashHelp': '휴지통에 있는 모든 파일을 영구 삭제합니다.',
  'app.settings.data.cleanupConfirm':
    '디스크에서 사라진 파일의 정보를 데이터베이스에서 삭제하시겠습니까? 오프라인 드라이브는 건너뜁니다.',
  'app.settings.data.cleanupNote':
    '해당 파일의 별점, 태그, GPX 위치, 촬영 시간 수정, 편집 내용, 편집 버전, 썸네일도 함께 삭제됩니다.',
  'app.settings.data.cleanupDone': '사라진 파일 {{count}}개의 정보를 삭제했습니다.',
  'app.settings.data.noMissingFiles': '사라진 파일이 없습니다.',
  'app.settings.data.cleanup': '사라진 파일 정보 삭제',
  'app.settings.data.cleanupHelp':
    '디스크에서 사라진 파일의 정보를 삭제합니다. 오프라인 드라이브는 건너뜁니다.',
  'app.settings.data.vision': 'Vision 분석',
  'app.settings.data.analysisResetConfirm':
    'Apple Intelligence 분석 데이터를 초기화하시겠습니까? 다음에 검색할 때 모든 파일을 다시 분석합니다.',
  'app.settings.data.analysisResetDone': 'Apple Intelligence 분석 데이터를 초기화했습니다.',
  'app.settings.data.analysisReset': '분석 초기화',
  'app.settings.data.analysisResetHelp': '분석 결과를 삭제하고 다음에 검색할 때 다시 분석합니다.',
  'app.settings.data.reset': '초기화',
  'app.settings.data.resetConfirm':
    '라이브러리 데이터를 삭제하고 초기화하시겠습니까?\n영구 삭제: C.TAG 지정, 촬영 시간 수정, 스택, 편집 버전(편집 내용과 표시 포함), LUT 지정, 폴더 레이블, 저장된 필터와 선택, 분석 데이터\n\n파일에서 다시 생성: 썸네일, 미리보기, 메타데이터\n\n유지: 디스크의 파일, 원본의 별점·색상 레이블·편집 내용, GPX 위치, 폴더 등록, 설정',
  'app.settings.data.resetDone': '라이브러리 데이터를 삭제했습니다. 폴더를 다시 스캔합니다.',
  'app.settings.data.resetAll': '모두 삭제하고 초기화',
  'app.settings.data.resetHelp':
    '캐시, 태그 지정, 스택, 편집 버전 등을 삭제하고 다시 스캔합니다. 파일, 별점, 폴더 등록, 화면 설정은 유지됩니다.',
  'app.settings.icloud.legacy': '이전 모바일 앱의 iCloud 동기화',
  'app.settings.icloud.legacyHelp':
    'V3.0.0부터 모바일 iCloud 동기화가 종료되어 항상 꺼져 있습니다. 이 Mac의 별점은 그대로 유지됩니다.',
  'app.settings.icloud.status': '현재 상태: {{status}}',
  'app.settings.icloud.delete': 'iCloud의 Kivoma 데이터 모두 삭제',
  'app.settings.icloud.deleteHelp':
    '이전 모바일 앱에서 사용하던 CloudKit 및 iCloud Drive 데이터를 삭제합니다. 이 Mac의 별점과 파일은 유지됩니다.',
  'app.settings.icloud.deleteConfirm':
    'CloudKit과 iCloud Drive에 있는 Kivoma 데이터를 모두 삭제하시겠습니까? 이 Mac의 별점과 파일은 유지됩니다. V3.0.0에서는 삭제한 후에도 iCloud 동기화가 꺼진 상태로 유지됩니다.',
  'app.settings.icloud.deleteFailed': 'iCloud 데이터를 삭제하지 못했습니다.\n{{error}}',
  'app.settings.icloud.deleted':
    'iCloud의 Kivoma 데이터를 삭제했습니다.\nCloudKit 파일 정보: {{files}}\nCloudKit 별점: {{ratings}}\niCloud Drive 동영상 미리보기 프레임: {{scrub}}\niCloud Drive LUT: {{luts}}',

  'ack.title': '오픈 소스 라이선스',
  'ack.intro':
    '이 앱은 다음 타사 소프트웨어와 런타임을 사용합니다. 관련 고지 사항과 라이선스 전문이 함께 들어 있습니다.',
  'ack.platformDetails':
    '플랫폼에 따라 구성 요소는 별도 프로그램, 동적 라이브러리 또는 도우미 프로그램에 링크된 코드로 실행됩니다. 다시 링크하는 방법과 소스 코드를 받는 방법은 NOTICE를 참고해 주세요.',
  'ack.viewNotice': 'NOTICE 보기',
  'ack.noticeTitle': 'NOTICE — 타사 소프트웨어',
  'ack.loadFailed': '내부 오류: 라이선스 본문을 불러오지 못했습니다. 앱 빌드에 문제가 있으니 알려 주세요.',
  'ack.section.foundation': '앱 기반',
  'ack.section.video': '동영상 엔진',
  'ack.section.raw': 'RAW/사진 현상',
  'ack.section.runtime': '런타임/도구',
};
