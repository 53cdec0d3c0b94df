import type { stillExport as english } from '../en/stillExport.ts';
import type { Translation } from '../messageTypes.ts';

export const stillExport: Translation<typeof english> = {
  'export.title': '导出 {{count}} 张照片',
  'export.destination': '导出到',
  'export.folder': '文件夹',
  'export.photosApp': '照片 App',
  'export.photosHint': '直接添加到照片 App 的图库。如果已开启 iCloud 照片，还会同步到其他设备。',
  'export.outputFolder': '导出文件夹',
  'export.notSet': '未设置',
  'export.choose': '选择…',
  'export.resolution': '分辨率',
  'export.full': '全尺寸',
  'export.custom': '自定义',
  'export.longEdge': 'px（长边）',
  'export.resolutionHint': '分别应用于每张照片。',
  'export.format': '格式',
  'export.heifAllSupported': '所选照片均可导出为 10 位 HEIF。',
  'export.heifUnavailableReason': '无法使用 10 位 HEIF：{{reason}}',
  'export.heifUnavailable': '此平台无法导出 10 位 HEIF。',
  'export.windowsHlgUnsupported': '在 Windows 上，HLG 照片无法导出为 10 位 HEIF。',
  'export.quality': '画质',
  'export.qualityHigh': '高画质',
  'export.qualityStandard': '标准',
  'export.qualityCompressed': '高压缩',
  'export.underMb': 'MB 以内',
  'export.targetSizeHint':
    '最小 1 MB。会自动调整画质，使文件不超过上限。如果最低画质仍超出上限，则导出失败。',
  'export.sameFilename': '使用原文件名',
  'export.fromEmbeddedJpeg':
    '已从内嵌 JPEG 导出 {{count}} 张照片\n已安装的引擎均无法处理这些 RAW 文件。已改用相机内嵌的全尺寸 JPEG，并应用您的编辑后导出。',
  'export.confirm.closing': '{{count}} 项导出尚未完成\n现在关闭的话，这些文件将不会导出。',
  'export.queuing': '正在加入队列…',
  'export.action': '导出 {{count}} 张照片',
};
