import { useParams } from 'react-router';
import { AccountNewForm } from './AccountNewForm.tsx';
import { AccountNewPicker } from './AccountNewPicker.tsx';

/** Connects a cloud account: first its provider is picked, then the provider's form filled in. */
export function AccountNewPage() {
  const { type } = useParams();
  return type ? <AccountNewForm provType={type} /> : <AccountNewPicker />;
}
