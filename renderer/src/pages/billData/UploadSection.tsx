import { Info, Upload } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { UploadProgress } from '#bridge/bills.ts';
import type { ProvAccount } from '#common/accountRecords.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { Alert, AlertDescription } from '#page/components/Alert.tsx';
import { cn } from '#page/components/classNames.ts';
import { Field } from '#page/components/Field.tsx';
import { Input } from '#page/components/Input.tsx';
import { Progress } from '#page/components/Progress.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { AccountGuideGallery } from './upload/AccountGuideGallery.tsx';
import { useUpload } from './upload/useUpload.ts';

/** Hands the engine the bills of an account whose provider has no billing API. */
export function UploadSection({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('bills');
  const { activeReadOnly } = useWorkspace();
  const { uploading, progress, upload } = useUpload(account);
  return (
    <section className="rounded-card border border-border bg-card">
      <div className="border-b border-rule px-4 py-2.5">
        <h2 className="text-title font-semibold">{t('management.uploadSection.title')}</h2>
        <p className="text-caption text-muted-foreground">{t('management.uploadSection.subtitle')}</p>
      </div>
      <div className="flex max-w-4xl flex-col gap-4 p-4">
        <Alert variant="info">
          <Info aria-hidden />
          <AlertDescription>{t('management.uploadSection.desc')}</AlertDescription>
        </Alert>
        <div className="flex flex-wrap items-end gap-3">
          <Field label="AWS Account ID" className="w-64 max-w-full">
            {id => (
              <Input
                id={id}
                readOnly
                className="tnum"
                placeholder="—"
                value={String(account.credentials?.['awsAccountId'] ?? '')}
              />
            )}
          </Field>
          {/* A disabled button has no tooltip of its own. */}
          <span title={activeReadOnly ? t('common:readonly.buttonHint') : undefined}>
            <WorkButton
              Icon={Upload}
              working={uploading}
              disabled={uploading || activeReadOnly}
              onClick={() => void upload()}
            >
              {t(uploading ? 'management.uploadSection.uploading' : 'management.uploadSection.chooseAndUpload')}
            </WorkButton>
          </span>
        </div>
        {uploading && progress && <UploadState {...progress} />}
      </div>
      <div className="border-t border-rule p-4">
        <h3 className="mb-3 font-semibold">{t('management.uploadSection.howToTitle')}</h3>
        <div className="max-w-[736px]">
          <AccountGuideGallery provType="ECloudValley" />
        </div>
      </div>
    </section>
  );
}

function UploadState({ loaded, total, processing }: UploadProgress) {
  const { t } = useTranslation('bills');
  const pct = total > 0 ? Math.round((loaded / total) * 100) : 0;
  return (
    <output className="flex flex-col gap-1.5">
      <Progress value={pct} className={cn(processing && 'motion-safe:animate-pulse')} />
      <span className="tnum text-caption text-muted-foreground">
        {processing ? t('management.uploadSection.processing') : t('management.uploadSection.progress', { pct })}
      </span>
    </output>
  );
}
