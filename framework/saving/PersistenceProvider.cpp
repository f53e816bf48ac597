/*
 * Reads a save or its predecessor through RecoverableFile, without a byte order mark, and has the
 * file copied when its text can't be used.
 */
#include "framework/saving/PersistenceProvider.h"

#include "framework/core/files/FileHelper.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Saving {

std::optional<std::string> FileSystemPersistenceProvider::Load() { return Utils::FileHelper::WithoutByteOrderMark(_file.Read()); }
std::optional<std::string> FileSystemPersistenceProvider::LoadPrevious() { return Utils::FileHelper::WithoutByteOrderMark(_file.ReadPrevious()); }

void FileSystemPersistenceProvider::BackupData() {
    // The check only decides about the warning; BackUp is called in both cases.
    if (!_file.HasBackup())
        Debug::LogWarning(fmt::format("[FileSystemPersistenceProvider] ({}) Making backup file ({})", FilePath(), _file.BackupPath().string()));
    _file.BackUp();
}

}  // namespace Orvo::Saving
