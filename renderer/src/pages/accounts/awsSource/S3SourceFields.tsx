import { useTranslation } from 'react-i18next';
import { Field } from '#page/components/Field.tsx';
import { Input } from '#page/components/Input.tsx';
import { Select } from '#page/components/Select.tsx';
import { DATA_TABLES, FORMATS, type S3Source } from './awsExports.ts';

interface S3SourceFieldsProps {
  value: S3Source;
  onChange: (next: S3Source) => void;
}

/** Where the files of an export lie. */
export function S3SourceFields({ value, onChange }: S3SourceFieldsProps) {
  const { t } = useTranslation('account');
  const texts = [
    { field: 's3Bucket', label: t('awsSource.s3Bucket') },
    { field: 's3Prefix', label: t('awsSource.s3Prefix') },
    { field: 's3Name', label: t('awsSource.s3Name') },
    { field: 's3Region', label: t('awsSource.s3Region') },
  ] as const;
  const choices = [
    { field: 'dataTable', label: t('awsSource.s3DataTable'), options: DATA_TABLES },
    { field: 'format', label: t('awsSource.s3Format'), options: FORMATS },
  ] as const;
  return (
    <div className="@container">
      <div className="grid gap-x-4 gap-y-3 @min-[480px]:grid-cols-2">
        {texts.map(({ field, label }) => (
          <Field key={field} label={label} required>
            {id => (
              <Input
                id={id}
                spellCheck={false}
                value={value[field]}
                onChange={event => onChange({ ...value, [field]: event.target.value })}
              />
            )}
          </Field>
        ))}
        {choices.map(({ field, label, options }) => (
          <Field key={field} label={label}>
            {id => (
              <Select
                id={id}
                ariaLabel={label}
                value={value[field]}
                options={options}
                onChange={next => onChange({ ...value, [field]: next })}
              />
            )}
          </Field>
        ))}
      </div>
    </div>
  );
}
